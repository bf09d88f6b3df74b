import { NewPinForm } from '@/apps/korvel/components/settings/NewPinForm';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';

/** The PIN with which somebody logs in, takes over the till and clocks in. */
export const QuickPinForm = ({ employee, onClose }: { employee: Employee; onClose: () => void }) => (
  <NewPinForm
    title="Quick PIN"
    subtitle={employee.fullName}
    hint="Let the employee type it: nobody else should know it."
    save={(pin) => employeeService.resetAppPin(employee.id, pin)}
    onSaved={onClose}
    onClose={onClose}
  />
);
