import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { AttendanceDay } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { OwnerPinField } from './OwnerPinField';

export interface RemoveDayDialogProps {
  branch: BranchScope;
  employee: Employee;
  date: string;
  /** The day as it stood when somebody decided to delete it. */
  day: AttendanceDay | undefined;
  onRemoved: () => void;
  onClose: () => void;
}

/** Takes away all that was recorded of a day: it comes back from no other device. */
export function RemoveDayDialog({ branch, employee, date, day, onRemoved, onClose }: RemoveDayDialogProps) {
  const form = useForm({
    start: { ownerPin: '' },
    check: ({ ownerPin }) => ({ ownerPin: ownerPin ? undefined : 'Enter the manager/owner PIN.' }),
    save: ({ ownerPin }) => attendanceService.remove({ branch, employee, date, ownerPin, seen: day ?? {} }),
    onSaved: onRemoved,
    failedTitle: 'Could not delete.',
  });
  return (
    <FormDialog
      form={form}
      centered
      alwaysFloating
      title="Delete attendance record"
      onClose={onClose}
      maxWidth={400}
      saveLabel="Confirm Delete"
    >
      <AppText>
        {fillText("Delete {name}'s record on {date}? Enter the Owner PIN to confirm.", {
          name: employee.fullName,
          date: dayText(date),
        })}
      </AppText>
      <OwnerPinField branch={branch} {...form.text('ownerPin')} />
    </FormDialog>
  );
}
