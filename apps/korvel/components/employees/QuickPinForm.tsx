import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

/** The PIN with which somebody logs in, takes over the till and clocks in. */
export function QuickPinForm({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const form = useForm({
    start: { pin: '', again: '' },
    check: ({ pin, again }) => ({
      pin: /^\d{4,6}$/.test(pin) ? undefined : 'Enter a PIN of 4 to 6 digits.',
      again: pin === again ? undefined : 'The two PINs differ.',
    }),
    save: ({ pin }) => employeeService.resetAppPin(employee.id, pin),
    onSaved: onClose,
    failedTitle: 'The PIN was not saved',
  });
  const digits = { inputMode: 'numeric', secureTextEntry: true, maxLength: 6 } as const;
  return (
    <KeyboardSafeFormModal
      visible
      title="Quick PIN"
      subtitle={employee.fullName}
      onClose={() => form.leave(onClose)}
      maxWidth={420}
      footer={<KitButton label="Save PIN" onPress={form.submit} busy={form.isSaving} style={styles.grow} />}
    >
      <View style={styles.fields}>
        <AppText muted>Let the employee type it: nobody else should know it.</AppText>
        <TextField label="New PIN" autoFocus {...digits} {...form.text('pin')} />
        <TextField label="The same PIN again" {...digits} {...form.text('again')} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md }, grow: { flex: 1 } });
