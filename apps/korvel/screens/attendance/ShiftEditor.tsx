import { View } from 'react-native';
import { OwnerPinField } from '@/apps/korvel/components/attendance/OwnerPinField';
import { WeekdayPicker } from '@/apps/korvel/components/employees/WeekdayPicker';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { shiftEndAfterNineHours } from '@/apps/korvel/services/attendance/attendanceRules';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { atoms } from '@/ui/atoms';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';

export interface ShiftEditorProps {
  branch: BranchScope;
  employee: Employee;
  onClose: () => void;
}

/** When somebody is expected: late and half-day follow from it. */
export function ShiftEditor({ branch, employee, onClose }: ShiftEditorProps) {
  const form = useForm({
    start: {
      shiftStart: employee.shiftStart ?? '',
      shiftEnd: employee.shiftEnd ?? '',
      days: employee.workingWeekdays ?? [],
      ownerPin: '',
    },
    check: ({ shiftStart, shiftEnd, days, ownerPin }) => ({
      days:
        shiftStart && shiftEnd && days.length > 0
          ? undefined
          : 'Set the shift start, shift end, and at least one workday.',
      ownerPin: ownerPin ? undefined : 'Enter the manager/owner PIN.',
    }),
    save: ({ ownerPin }, { shiftStart, shiftEnd, days }) =>
      attendanceService.changeShift(
        branch,
        employee.id,
        {
          ...(shiftStart && { shiftStart }),
          ...(shiftEnd && { shiftEnd }),
          ...(days && { workingWeekdays: days }),
        },
        ownerPin,
      ),
    onSaved: onClose,
    failedTitle: 'Work shift was not saved.',
  });
  const { values, change } = form;
  return (
    <FormDialog
      form={form}
      title="Shift"
      subtitle={employee.fullName}
      asTyped="subtitle"
      onClose={onClose}
      saveLabel="Save shift"
    >
      <View style={atoms.wrap}>
        <TimeDropdown
          label="Shift begins"
          value={values.shiftStart}
          onChange={(shiftStart) =>
            change({ shiftStart, shiftEnd: values.shiftEnd || shiftEndAfterNineHours(shiftStart) })
          }
        />
        <TimeDropdown label="Shift ends" {...form.choice('shiftEnd')} />
      </View>
      <WeekdayPicker
        label="Workdays"
        value={values.days}
        onChange={(days) => change({ days })}
        error={form.errors.days}
        saved={employee.workingWeekdays}
      />
      <OwnerPinField branch={branch} {...form.text('ownerPin')} />
    </FormDialog>
  );
}
