import { ATTENDANCE_STATUS_META } from '@/apps/korvel/components/attendance/attendanceTexts';
import { OwnerPinField } from '@/apps/korvel/components/attendance/OwnerPinField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { AttendanceStatus } from '@/apps/korvel/offline/attendance/types';
import { type DaysToMark, markDays } from '@/apps/korvel/services/attendance/markDays';
import { notify } from '@/platform/device/dialogs';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';

const STATUSES = Object.entries(ATTENDANCE_STATUS_META).map(([key, { label }]) => ({ key, label }));

export interface ManyDaysFormProps extends Pick<DaysToMark, 'branch' | 'employee' | 'dates' | 'days'> {
  onSaved: () => void;
  onClose: () => void;
}

/** One status for all the days that were ticked: a week of leave ahead, say, or the workdays of somebody who didn't clock in. */
export function ManyDaysForm({ onSaved, onClose, ...marked }: ManyDaysFormProps) {
  const today = philippineBusinessDate();
  const isPast = marked.dates.some((date) => date < today);
  const isAhead = marked.dates.some((date) => date > today);
  const form = useForm({
    start: { status: isAhead ? 'paid_leave' : 'present', notes: '', ownerPin: '' },
    check: ({ ownerPin }) => ({
      ownerPin: isPast && !ownerPin ? 'Past days are changed with the manager/owner PIN.' : undefined,
    }),
    async save({ status, notes, ownerPin }) {
      const unpaid = await markDays({ ...marked, status: status as AttendanceStatus, notes, ownerPin });
      if (unpaid > 0) {
        await notify(
          'Leave credits used',
          fillText('{count} of these days were recorded as Unpaid Leave and will be deducted from payroll.', {
            count: unpaid,
          }),
        );
      }
    },
    onSaved,
    failedTitle: 'Attendance not updated',
  });
  return (
    <FormDialog
      form={form}
      title={marked.employee.fullName}
      asTyped="title"
      subtitle={fillText('{count} days selected', { count: marked.dates.length })}
      onClose={onClose}
      maxWidth={420}
      saveLabel="Save hours"
    >
      <AdaptiveOptionSelector label="Status" options={STATUSES} {...form.selection('status')} />
      <TextField label="Why" {...form.text('notes')} />
      {isPast ? <OwnerPinField branch={marked.branch} {...form.text('ownerPin')} /> : null}
    </FormDialog>
  );
}
