import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { findServices } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OpenCommission } from '@/apps/korvel/services/salon/salonService';
import { salonService } from '@/apps/korvel/services/salon/salonService';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso, readAmount } from '@/platform/values/money';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

export interface Technician extends Pick<Employee, 'id' | 'fullName' | 'position' | 'photoMetadata'> {
  open: OpenCommission[];
  sum: number;
}

export interface ManualCommissionDialogProps {
  branch: BranchScope;
  person: Technician;
  onSaved: () => void;
  onClose: () => void;
}

/** A service that went past the till, and is paid all the same. */
export function ManualCommissionDialog({ branch, person, onSaved, onClose }: ManualCommissionDialogProps) {
  const { value: services = [] } = useLoaded({
    of: branch,
    domains: ['products'],
    load: () => findServices(branch),
  });
  const form = useForm({
    start: { serviceId: '', amount: '', customerName: '', date: philippineBusinessDate() },
    check: ({ serviceId, amount }) => ({
      serviceId: serviceId ? undefined : 'Choose a service and enter its commission.',
      amount: amount.trim() && readAmount(amount) >= 0 ? undefined : 'Enter a valid amount.',
    }),
    async save({ serviceId, amount, customerName, date }) {
      const service = services.find(({ id }) => id === serviceId);
      await salonService.createManualCommission({
        businessId: branch.businessId,
        branchId: branch.branchId,
        employeeId: person.id,
        serviceId,
        serviceName: service?.name ?? '',
        servicePrice: service?.sellingPrice,
        customerName,
        amount: readAmount(amount),
        date,
      });
    },
    onSaved,
  });
  return (
    <FormDialog
      form={form}
      title="Add assigned item"
      subtitle={person.fullName}
      asTyped="subtitle"
      saveLabel="Add commission"
      onClose={onClose}
    >
      <AdaptiveOptionSelector
        label="Service"
        placeholder="Choose a service"
        options={services.map(({ id, name, sellingPrice }) => ({
          key: id,
          label: name,
          isName: true,
          description: formatPeso(sellingPrice),
        }))}
        {...form.selection('serviceId')}
      />
      <MoneyField label="Commission" {...form.text('amount')} />
      <TextField label="Client" placeholder="Walk-in" {...form.text('customerName')} />
      <DateInput
        label="Date"
        required
        allowClear={false}
        value={form.values.date}
        onChange={(date) => form.change({ date })}
      />
    </FormDialog>
  );
}
