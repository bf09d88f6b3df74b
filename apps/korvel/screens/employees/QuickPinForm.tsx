import { useState } from 'react';
import { NewPinForm } from '@/apps/korvel/components/settings/NewPinForm';
import { FirstOwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';

export interface QuickPinFormProps {
  employee: Employee;
  isOwner: boolean;
  /** Goes on from the form, once there is a PIN. */
  onSaved?: () => void;
  onClose: () => void;
}

/** The PIN with which somebody logs in, takes over the till and clocks in. The owner then needs one, too. */
export function QuickPinForm({ employee, isOwner, onSaved, onClose }: QuickPinFormProps) {
  const [isOwnersTurn, setOwnersTurn] = useState(false);
  const leave = onSaved ?? onClose;
  if (isOwnersTurn) return <FirstOwnerPinForm onSaved={leave} onClose={leave} />;
  return (
    <NewPinForm
      title="Quick PIN"
      subtitle={employee.fullName}
      hint="Let the employee type it: nobody else should know it."
      save={(pin) => employeeService.resetAppPin(employee.id, pin)}
      onSaved={async () => (isOwner && !(await hasVoidPin()) ? setOwnersTurn(true) : leave())}
      onClose={onClose}
    />
  );
}
