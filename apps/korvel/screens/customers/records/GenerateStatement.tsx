import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import { addPaymentMonths } from '@/apps/korvel/services/quotations/receivables/paymentSplit';
import {
  type PlenboStatement,
  plenboReportingRepository,
} from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import type { ReceivableStatus } from '@/apps/korvel/services/quotations/receivables/receivableRules';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { isPart, type PromisedPart, ScheduleField } from './ScheduleField';

const STATUSES: ReadonlyArray<{ key: ReceivableStatus; label: string }> = [
  { key: 'unpaid', label: 'Unpaid' },
  { key: 'partially_paid', label: 'Partially paid' },
  { key: 'paid', label: 'Paid' },
  { key: 'overdue', label: 'Overdue' },
];

/** Most who owe have bought before this month. */
const PERIODS = [
  { label: 'This month', startOf: (today: string) => `${today.slice(0, 7)}-01` },
  { label: '3 months', startOf: (today: string) => addPaymentMonths(`${today.slice(0, 7)}-01`, -2) },
  { label: '12 months', startOf: (today: string) => addPaymentMonths(`${today.slice(0, 7)}-01`, -11) },
];

interface GenerateStatementProps {
  customer: Customer;
  onClose: () => void;
  onMade: (statement: PlenboStatement) => void;
}

/** Makes a statement of what a customer owes at the end of some days, and how that came about. */
export function GenerateStatement({ customer, onClose, onMade }: GenerateStatementProps) {
  const today = philippineBusinessDate();
  const form = useForm({
    start: {
      periodStart: `${today.slice(0, 7)}-01`,
      periodEnd: today,
      dueDate: '',
      schedule: [] as readonly PromisedPart[],
      paymentInstructions: '',
      statuses: STATUSES.map(({ key }) => key as string),
    },
    check: ({ periodStart, periodEnd, schedule, statuses }) => ({
      periodStart: periodStart ? undefined : 'Choose the first day.',
      periodEnd:
        periodEnd && periodStart <= periodEnd ? undefined : 'The last day comes after the first one.',
      schedule: schedule.every(isPart)
        ? undefined
        : 'Every split must have a due date and an amount greater than zero.',
      statuses: statuses.length > 0 ? undefined : 'Choose payment statuses',
    }),
    async save({ statuses, dueDate, schedule, ...typed }) {
      const isWhole = STATUSES.every(({ key }) => statuses.includes(key));
      onMade(
        await plenboReportingRepository.generateStatement({
          ...typed,
          identity: await paperIdentity(),
          customerId: customer.id,
          // All of them: its closing balance is then what the customer owes.
          includeStatuses: isWhole ? undefined : (statuses as ReceivableStatus[]),
          dueDate: dueDate || undefined,
          paymentSchedule: schedule.map((part) => ({ ...part, amount: readAmount(part.amount) })),
        }),
      );
    },
    failedTitle: 'Statement failed.',
  });
  const { statuses, dueDate: dueBy } = form.values;
  return (
    <FormDialog
      form={form}
      title="Generate Billing Statement"
      subtitle={customer.customerName}
      asTyped="subtitle"
      onClose={onClose}
      saveLabel="Generate"
    >
      <View style={atoms.row}>
        {PERIODS.map(({ label, startOf }) => (
          <KitButton
            key={label}
            compact
            tone="secondary"
            label={label}
            onPress={() => form.change({ periodStart: startOf(today), periodEnd: today })}
            style={[styles.period, form.values.periodStart === startOf(today) && atoms.chosen]}
          />
        ))}
      </View>
      <DateInput label="Period start" {...form.choice('periodStart')} />
      <DateInput label="Period end" {...form.choice('periodEnd')} />
      <DateInput label="Due date" placeholder="As agreed" {...form.choice('dueDate')} />
      <ScheduleField {...form.choice('schedule')} dueDate={dueBy} />
      <TextField
        multiline
        label="Payment instructions"
        placeholder="As on your other papers"
        {...form.longText('paymentInstructions')}
      />
      <AdaptiveOptionSelector
        label="Payment statuses to include"
        placeholder="Choose payment statuses"
        accessibilityLabel="Choose payment statuses to include"
        options={STATUSES}
        selectedKeys={statuses}
        onSelectionChange={(next) => form.change({ statuses: next })}
        error={form.errors.statuses}
      />
      {statuses.length < STATUSES.length ? (
        <AppText role="status" style={{ color: '#9A5200' }}>
          What you leave out is missing in the balance, too.
        </AppText>
      ) : null}
    </FormDialog>
  );
}

const styles = StyleSheet.create({ period: { flexGrow: 1, paddingHorizontal: 6 } });
