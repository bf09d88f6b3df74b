import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { datesBetween } from '@/apps/korvel/services/attendance/weekSheet';
import { dailyRateItems } from '@/apps/korvel/services/payroll/dailyRateItems';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import type { PayWindow } from '@/apps/korvel/services/payroll/payWindow';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';

export interface DailyRateDialogProps {
  row: PayRunRow;
  window: PayWindow;
  date: string;
  onClose: () => void;
}

const isWeekend = (date: string) => [0, 6].includes(new Date(`${date}T00:00:00Z`).getUTCDay());

/** A day that is paid more than others: a holiday, a fiesta, all weekends. */
export function DailyRateDialog({ row, window, date, onClose }: DailyRateDialogProps) {
  const { days, lines } = row.payslip;
  const usual = days.find((day) => day.date === date)?.dailyRate ?? days[0]?.dailyRate ?? 0;
  const own = lines.find((line) => line.place === `rate:${date}`)?.dailyRate;
  const form = useForm({
    start: { rate: writeAmount(own ?? usual), isForWeekends: false },
    check: ({ rate }) => ({
      rate: readAmount(rate) > 0 ? undefined : 'Daily or weekend rate must be greater than zero.',
    }),
    save({ rate, isForWeekends }) {
      const weekends = datesBetween(row.record.from, row.record.to).filter(isWeekend);
      const dates = isForWeekends && weekends.length > 0 ? weekends : [date];
      return payRunService.decide(row, window, {
        items: dailyRateItems(days, dates, readAmount(rate), isForWeekends),
      });
    },
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title="Set daily rate"
      subtitle={dayText(date)}
      saveLabel="Apply rate"
      testID="payroll-daily-rate-modal"
      onClose={onClose}
    >
      <AppText>{fillText('Default daily rate: {amount}', { amount: formatPeso(usual) })}</AppText>
      <TextField
        label="New rate (₱)"
        inputMode="decimal"
        autoFocus
        selectTextOnFocus
        {...form.text('rate')}
      />
      <CheckRow
        label="Weekend rate · all Saturdays and Sundays"
        checked={form.values.isForWeekends}
        onChange={(isForWeekends) => form.change({ isForWeekends })}
      />
      <AppText muted>Only days that are worked are paid at it.</AppText>
    </FormDialog>
  );
}
