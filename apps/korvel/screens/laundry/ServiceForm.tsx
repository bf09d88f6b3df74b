import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { createLaundryService } from '@/apps/korvel/services/laundry/laundryServiceList';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { categories, pricingUnits } from './laundryWords';

interface ServiceFormProps {
  branch: BranchScope;
  onSaved: (product: CatalogProduct, usesSupplies: boolean) => void;
  onClose: () => void;
}

/** A service with its price. The till sells it from then on, too. */
export function ServiceForm({ branch, onSaved, onClose }: ServiceFormProps) {
  const form = useForm({
    start: {
      name: '',
      category: 'wash_dry_fold',
      pricingUnit: 'kg',
      unitPrice: '',
      minimumQuantity: '1',
      turnaround: '24',
      rush: '',
      usesSupplies: false,
    },
    check: ({ name, unitPrice, minimumQuantity, turnaround, rush }) => ({
      name: name.trim() ? undefined : 'Service name is required.',
      unitPrice: readAmount(unitPrice) >= 0 ? undefined : 'Service price must be zero or greater.',
      minimumQuantity: readAmount(minimumQuantity) > 0 ? undefined : 'Enter a quantity above zero.',
      turnaround: readAmount(turnaround) > 0 ? undefined : 'Turnaround hours must be greater than zero.',
      rush: !rush.trim() || readAmount(rush) >= 0 ? undefined : 'Enter zero or more percent.',
    }),
    async save({ name, category, pricingUnit, unitPrice, minimumQuantity, turnaround, rush, usesSupplies }) {
      const product = await createLaundryService({
        ...{ ...branch, name: name.trim(), category, pricingUnit },
        unitPrice: readAmount(unitPrice),
        minimumQuantity: readAmount(minimumQuantity),
        standardTurnaroundHours: readAmount(turnaround),
        rushSurchargePercent: rush.trim() ? readAmount(rush) : 0,
      });
      onSaved(product, usesSupplies);
    },
    failedTitle: 'Service not saved',
  });
  const percent = <AppText muted>%</AppText>;
  return (
    <FormDialog form={form} title="New service" saveLabel="Save service" maxWidth={560} onClose={onClose}>
      <TextField label="Name" required autoFocus {...form.text('name')} />
      <AdaptiveOptionSelector label="Category" options={categories} {...form.selection('category')} />
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="Price"
            required
            inputMode="decimal"
            left={<AppText muted>₱</AppText>}
            {...form.text('unitPrice')}
          />
        </View>
        <View style={atoms.fill}>
          <AdaptiveOptionSelector
            label="Priced per"
            minWidth={0}
            options={pricingUnits}
            {...form.selection('pricingUnit')}
          />
        </View>
      </View>
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField label="Minimum quantity" inputMode="decimal" {...form.text('minimumQuantity')} />
        </View>
        <View style={atoms.fill}>
          <TextField label="Turnaround hours" inputMode="decimal" {...form.text('turnaround')} />
        </View>
      </View>
      <TextField
        label="Rush surcharge"
        inputMode="decimal"
        placeholder="0"
        right={percent}
        {...form.text('rush')}
      />
      <CheckRow
        label="Washing takes detergent off the stock: choose which next"
        checked={form.values.usesSupplies}
        onChange={(usesSupplies) => form.change({ usesSupplies })}
      />
    </FormDialog>
  );
}
