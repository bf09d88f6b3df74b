import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type PlenboFinanceSettings,
  paperPolicy,
  saveFinanceSettings,
} from '@/apps/korvel/services/quotations/paperPolicy';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';

const OWED_FROM: ReadonlyArray<{ key: PlenboFinanceSettings['arCreationTrigger']; label: string }> = [
  { key: 'quotation_acceptance', label: 'Quotation acceptance' },
  { key: 'job_order_creation', label: 'Job order creation' },
  { key: 'job_completion', label: 'Job completion' },
  { key: 'invoice_creation', label: 'Invoice creation (job handed over)' },
  { key: 'manual', label: 'By hand' },
];
const STOCK_AT: ReadonlyArray<{ key: PlenboFinanceSettings['fulfillmentDeductionStage']; label: string }> = [
  { key: 'scheduled', label: 'Scheduled' },
  { key: 'in_progress', label: 'In progress' },
  { key: 'completed', label: 'Completed' },
  { key: 'closed', label: 'Closed' },
];

interface FinancePolicyFormProps {
  branch: BranchScope;
  onClose: () => void;
}

/** Asks from when on a quotation is money owed, and when its goods leave the stock. */
export function FinancePolicyForm({ branch, onClose }: FinancePolicyFormProps) {
  const { value } = useLoaded({ of: branch, load: () => paperPolicy(branch) });
  return value ? <Policy policy={value} onClose={onClose} /> : null;
}

function Policy({ policy, onClose }: { policy: PlenboFinanceSettings; onClose: () => void }) {
  const { businessId, branchId, arCreationTrigger, fulfillmentDeductionStage, defaultDueDays } = policy;
  const form = useForm({
    start: {
      trigger: arCreationTrigger as string,
      stage: fulfillmentDeductionStage as string,
      days: String(defaultDueDays),
    },
    check: ({ days }) => ({
      days: /^\d{1,3}$/.test(days.trim()) ? undefined : 'Enter a whole number of days.',
    }),
    save: ({ trigger, stage, days }) =>
      saveFinanceSettings({
        businessId,
        branchId,
        defaultDueDays: Number(days),
        arCreationTrigger: trigger as PlenboFinanceSettings['arCreationTrigger'],
        fulfillmentDeductionStage: stage as PlenboFinanceSettings['fulfillmentDeductionStage'],
      }),
    onSaved: onClose,
    failedTitle: 'Policy could not be saved.',
  });
  return (
    <FormDialog form={form} title="Finance & fulfillment policy" onClose={onClose} saveLabel="Save policy">
      <AdaptiveOptionSelector
        label="Create Accounts Receivable at"
        options={OWED_FROM}
        {...form.selection('trigger')}
      />
      <AdaptiveOptionSelector
        label="Deduct reserved stock at Job Order stage"
        options={STOCK_AT}
        {...form.selection('stage')}
      />
      <TextField label="Default due days" inputMode="numeric" {...form.text('days')} />
      <AppText muted variant="caption">
        Quotation PDF generation never creates a receivable. The selected operational trigger does.
      </AppText>
    </FormDialog>
  );
}
