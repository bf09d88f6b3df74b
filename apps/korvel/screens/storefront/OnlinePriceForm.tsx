import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OnlineListing } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import type { ShopItem } from '@/apps/korvel/services/storefront/shopGoods';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { MoneyField } from '@/ui/forms/MoneyField';

interface OnlinePriceFormProps {
  branch: BranchScope;
  row: ShopItem<OnlineListing> & { listing: OnlineListing };
  onClose: () => void;
}

/** A price for the online store alone. */
export function OnlinePriceForm({ branch, row: { item, listing }, onClose }: OnlinePriceFormProps) {
  const isOwn = !listing.follows.includes('price');
  const form = useForm({
    start: { price: isOwn ? String(listing.price) : '' },
    check: ({ price }) => ({
      price: !price.trim() || readAmount(price) > 0 ? undefined : 'Please enter a valid amount.',
    }),
    save: ({ price }) =>
      onlineStoreService.setPrice(branch, listing.id, price.trim() ? readAmount(price) : null),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title={item.name}
      saveLabel="Save price"
      onClose={onClose}
      alwaysFloating
      preferredHeight={320}
    >
      <MoneyField label="Online price" placeholder={String(item.sellingPrice)} {...form.text('price')} />
      <AppText muted>
        {fillText('Leave it empty to sell at your usual price, {price} now.', {
          price: formatPeso(item.sellingPrice),
        })}
      </AppText>
    </FormDialog>
  );
}
