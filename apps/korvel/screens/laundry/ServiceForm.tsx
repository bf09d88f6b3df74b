import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type LaundryService,
  listLaundryServices,
  saveLaundryService,
} from '@/apps/korvel/services/laundry/laundryServiceList';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { categories, pricingUnits } from './laundryWords';

interface ServiceFormProps {
  branch: BranchScope;
  /** The service to change; absent for a new one. */
  service?: LaundryService;
  onSaved: (product: CatalogProduct, usesSupplies: boolean) => void;
  onClose: () => void;
}

const valuesOf = (service: LaundryService | undefined) => ({
  name: service?.name ?? '',
  category: service?.category ?? 'wash_dry_fold',
  pricingUnit: service?.pricingUnit ?? 'kg',
  unitPrice: service ? writeAmount(service.unitPrice) : '',
  minimumQuantity: String(service?.minimumQuantity ?? 1),
  turnaround: String(service?.standardTurnaroundHours ?? 24),
  rush: service?.rushSurchargePercent ? String(service.rushSurchargePercent) : '',
  usesSupplies: false,
});

/** A service with its price. The till sells it from then on, too. */
export function ServiceForm({ branch, service, onSaved, onClose }: ServiceFormProps) {
  const form = useForm({
    start: valuesOf(service),
    check: ({ name, unitPrice, minimumQuantity, turnaround, rush }) => ({
      name: name.trim() ? undefined : 'Service name is required.',
      unitPrice: readAmount(unitPrice) >= 0 ? undefined : 'Service price must be zero or greater.',
      minimumQuantity: readAmount(minimumQuantity) > 0 ? undefined : 'Enter a quantity above zero.',
      turnaround: readAmount(turnaround) > 0 ? undefined : 'Turnaround hours must be greater than zero.',
      rush: !rush.trim() || readAmount(rush) >= 0 ? undefined : 'Enter zero or more percent.',
    }),
    async latest() {
      const now = service && (await listLaundryServices(branch)).find(({ id }) => id === service.id);
      return now && valuesOf(now);
    },
    async save({ name, category, pricingUnit, unitPrice, minimumQuantity, turnaround, rush, usesSupplies }) {
      const product = await saveLaundryService({
        ...branch,
        id: service?.id,
        name,
        category,
        pricingUnit,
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
    <FormDialog
      form={form}
      title={service ? 'Edit service' : 'New service'}
      saveLabel="Save service"
      maxWidth={560}
      onClose={onClose}
    >
      <TextField label="Name" required autoFocus={!service} {...form.text('name')} />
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
        {service ? null : (
          <View style={atoms.fill}>
            <AdaptiveOptionSelector
              label="Priced per"
              minWidth={0}
              options={pricingUnits}
              {...form.selection('pricingUnit')}
            />
          </View>
        )}
      </View>
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="Minimum quantity"
            hint="A note for the counter. It changes no price."
            inputMode="decimal"
            {...form.text('minimumQuantity')}
          />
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
      {service ? null : (
        <CheckRow
          label="Washing takes detergent off the stock: choose which next"
          checked={form.values.usesSupplies}
          onChange={(usesSupplies) => form.change({ usesSupplies })}
        />
      )}
    </FormDialog>
  );
}
