import { NewPinForm } from '@/apps/korvel/components/settings/NewPinForm';
import { OwnerPinFirst } from '@/apps/korvel/components/settings/OwnerPinForm';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';

export interface QuickPinFormProps {
  employee: Employee;
  isOwner: boolean;
  /** Goes on from the form, once there is a PIN. */
  onSaved?: () => void;
  onClose: () => void;
}

/** The PIN with which somebody logs in, takes over the till and clocks in. */
export const QuickPinForm = ({ employee, isOwner, onSaved, onClose }: QuickPinFormProps) => (
  <OwnerPinFirst branch={employee} isOwner={isOwner}>
    <NewPinForm
      title="Quick PIN"
      subtitle={employee.fullName}
      hint="Let the employee type it: nobody else should know it."
      save={(pin) => employeeService.resetAppPin(employee.id, pin)}
      onSaved={onSaved ?? onClose}
      onClose={onClose}
    />
  </OwnerPinFirst>
);
