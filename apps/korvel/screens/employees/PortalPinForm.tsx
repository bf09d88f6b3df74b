import { View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { employeePublicPassService } from '@/apps/korvel/services/employees/employeePublicPassService';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';

const digitsOf = (text: string) => text.replace(/\D/g, '').slice(0, 6);
const PIN = { inputMode: 'numeric', secureTextEntry: true, autoComplete: 'off', maxLength: 6 } as const;

export interface PortalPinFormProps {
  employee: Employee;
  /** Typed before, and not saved yet. */
  pin?: string;
  /** Called with what to tell about it. */
  onSaved: (message: string) => void;
  onClose: () => void;
}

/** The PIN of an employee's own page. Nobody at the till needs it. */
export function PortalPinForm({ employee, pin: typed = '', onSaved, onClose }: PortalPinFormProps) {
  const { fullName: name, portalPinConfigured: hasPin } = employee;
  const form = useForm({
    start: { pin: typed, again: typed },
    check: ({ pin, again }) => ({
      pin: isPin(pin) ? undefined : 'Enter a private 4–6 digit employee portal PIN.',
      again: pin === again ? undefined : 'Enter the same PIN in both fields.',
    }),
    async save({ pin }) {
      await employeePublicPassService.setPortalPin(employee, pin);
      onSaved(
        fillText(
          hasPin ? 'Employee portal PIN reset for {name}.' : 'Employee portal PIN created for {name}.',
          { name },
        ),
      );
    },
    failedTitle: 'Portal PIN not saved',
  });
  const { values, change, isSaving } = form;
  const isComplete = isPin(values.pin) && values.pin === values.again;
  const close = () => !isSaving && form.leave(onClose);
  return (
    <KeyboardSafeFormModal
      visible
      centered
      testID="employee-pwa-pin-modal"
      title={hasPin ? 'Change the PIN of their page' : 'Set a PIN for their page'}
      subtitle={name}
      asTyped="subtitle"
      onClose={close}
      maxWidth={420}
      preferredHeight="content"
      footer={
        <View style={[atoms.row, atoms.grow]}>
          <KitButton tone="secondary" label="Cancel" disabled={isSaving} onPress={close} style={atoms.grow} />
          <KitButton
            label="Save the PIN"
            disabled={!isComplete}
            busy={isSaving}
            onPress={form.submit}
            style={atoms.grow}
          />
        </View>
      }
    >
      <View style={atoms.gapMd}>
        <AppText muted>
          This PIN unlocks the private side of the employee ID and portal. It is separate from the POS app
          PIN.
        </AppText>
        <TextField
          label="New PIN, 4–6 digits"
          autoFocus
          {...PIN}
          {...form.text('pin')}
          onChangeText={(pin) => change({ pin: digitsOf(pin) })}
        />
        <TextField
          label="The same PIN once more"
          {...PIN}
          {...form.text('again')}
          onChangeText={(again) => change({ again: digitsOf(again) })}
        />
        <AppText muted variant="caption">
          Saving the PIN takes the internet. Scanning for attendance works without it.
        </AppText>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}
