import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type DistributionListing,
  SALES_MODES,
  type SalesMode,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import {
  distributionService,
  type ListingChanges,
} from '@/apps/korvel/services/storefront/distributionService';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { friendly } from './shopWords';

interface ListingEditorProps {
  branch: BranchScope;
  listing: DistributionListing;
  onClose: () => void;
}

const NUMBERS = {
  wholesalePrice: { label: 'Storefront price', placeholder: '0.00' },
  internalCost: { label: 'Cost (private)', placeholder: 'Optional' },
  stockOnHand: { label: 'Offer at most', placeholder: 'All that is in stock' },
  minimumQuantity: { label: 'Minimum order', placeholder: '1' },
  orderMultiple: { label: 'Order multiple', placeholder: '1' },
} as const;
type NumberName = keyof typeof NUMBERS;
const NAMES = Object.keys(NUMBERS) as NumberName[];

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

/** How store owners can order something. Only what is changed here is written. */
export function ListingEditor({ branch, listing, onClose }: ListingEditorProps) {
  const form = useForm({
    start: {
      salesModes: listing.salesModes.length > 0 ? listing.salesModes : (['retail'] as const),
      wholesalePrice: textOf(listing.wholesalePrice),
      internalCost: textOf(listing.internalCost),
      stockOnHand: textOf(listing.stockOnHand),
      minimumQuantity: textOf(listing.minimumQuantity),
      orderMultiple: textOf(listing.orderMultiple),
    } as Record<NumberName, string> & { salesModes: readonly SalesMode[] },
    check: (values) =>
      Object.fromEntries(
        NAMES.map((name) => [
          name,
          !values[name].trim() || readAmount(values[name]) >= 0 ? undefined : 'Please enter a valid amount.',
        ]),
      ),
    save(values, changed) {
      const changes: ListingChanges = { salesModes: changed.salesModes };
      for (const name of NAMES) {
        if (!(name in changed)) continue;
        const number = values[name].trim() ? readAmount(values[name]) : null;
        const isCount = name === 'minimumQuantity' || name === 'orderMultiple';
        changes[name] = isCount && number !== null ? Math.max(1, number) : number;
      }
      return distributionService.updatePublication(branch, listing.id, changes);
    },
    onSaved: onClose,
  });
  const { salesModes } = form.values;
  const toggle = (mode: SalesMode) => {
    const others = salesModes.filter((chosen) => chosen !== mode);
    const next = others.length === salesModes.length ? [...salesModes, mode] : others;
    if (next.length > 0) form.change({ salesModes: next });
  };
  return (
    <FormDialog
      form={form}
      title={listing.title}
      subtitle="Storefront product"
      saveLabel="Save storefront item"
      onClose={onClose}
    >
      <AppText muted>
        Choose any combination. Preorder keeps a product orderable even when stock is zero.
      </AppText>
      <View style={atoms.wrapMd}>
        {SALES_MODES.map((mode) => (
          <CheckRow
            key={mode}
            label={friendly(mode)}
            checked={salesModes.includes(mode)}
            onChange={() => toggle(mode)}
          />
        ))}
      </View>
      {NAMES.map((name) => (
        <TextField key={name} keyboardType="decimal-pad" {...NUMBERS[name]} {...form.text(name)} />
      ))}
    </FormDialog>
  );
}
