import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import type { PayrollValidationWarning } from '@/apps/korvel/services/payroll/payWarnings';
import { fillText } from '@/platform/values/filledText';

type Say = (text: string) => string;

/** "12 days · 25 min late" */
export function workedText({ payslip: { days } }: PayRunRow, say: Say): string {
  // Lateness stands beside it in minutes: nobody has worked 12.62 days.
  const came = days.filter(({ base, paid }) => base > 0 && paid > 0);
  const count = came.reduce((sum, { status }) => sum + (status === 'half_day' ? 0.5 : 1), 0);
  const late = days.reduce((sum, { lateMinutes }) => sum + lateMinutes, 0);
  const absent = days.filter(({ status }) => status === 'absent' || status === 'unpaid_leave').length;
  const leave = days.filter(({ status }) => status === 'paid_leave').length;
  return [
    fillText(count === 1 ? '{count} day' : '{count} days', { count }),
    late > 0 && fillText('{count} min late', { count: late }),
    leave > 0 && fillText('{count} on leave', { count: leave }),
    absent > 0 && fillText('{count} absent', { count: absent }),
  ]
    .flatMap((part) => (part ? [say(part)] : []))
    .join(' · ');
}

/** What keeps somebody from being paid, and what an owner has to see. The others are told with the pay itself. */
export const worryOf = ({ status, warnings }: PayRunRow): PayrollValidationWarning | undefined =>
  status === 'cancelled'
    ? undefined
    : status === 'paid'
      ? warnings.find(({ code }) => code === 'overpaid' || code === 'paid_twice')
      : warnings.find(({ blocking, code }) => blocking || code === 'no_time_out' || code === 'overpaid');

/** Whom a tick can pay. Without a time out, that is for a person to say. */
export const canBePaid = ({ due, warnings }: PayRunRow): boolean =>
  due > 0 && !warnings.some(({ blocking }) => blocking);
