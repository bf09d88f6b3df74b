import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OnlineListing } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import type { ShopItem } from '@/apps/korvel/services/storefront/shopGoods';
import { fillText } from '@/platform/values/filledText';
import { formatPrice, readAmount } from '@/platform/values/money';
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
  const mayLower = useCan('products.edit');
  const form = useForm({
    start: { price: isOwn ? String(listing.price) : '' },
    check({ price }) {
      if (!price.trim()) return {};
      const amount = readAmount(price);
      if (!(amount > 0)) return { price: 'Please enter a valid amount.' };
      // The till charges what was ordered.
      const isLowered = amount < Math.min(item.sellingPrice, listing.price);
      return isLowered && !mayLower
        ? { price: 'Only somebody who may change prices sells below the usual one.' }
        : {};
    },
    save: ({ price }) =>
      onlineStoreService.setPrice(branch, listing.id, price.trim() ? readAmount(price) : null),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title={item.name}
      asTyped="title"
      saveLabel="Save price"
      onClose={onClose}
      alwaysFloating
    >
      <MoneyField label="Online price" placeholder={String(item.sellingPrice)} {...form.text('price')} />
      <AppText muted>
        {fillText('Leave it empty to sell at your usual price, {price} now.', {
          price: formatPrice(item.sellingPrice),
        })}
      </AppText>
    </FormDialog>
  );
}
