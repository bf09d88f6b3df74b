import { StyleSheet, View } from 'react-native';
import { LinkCard } from '@/apps/korvel/components/customers/LinkCard';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { employeeDigitalIdManualCode } from '@/apps/korvel/services/employees/employeeDigitalId';
import { employeePublicPassService } from '@/apps/korvel/services/employees/employeePublicPassService';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { fontWeight } from '@/ui/tokens';

/** An employee's ID: its code clocks them in, and its link leads to their own page. */
export function EmployeePassForm({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const { value: token } = useLoaded({
    of: employee.id,
    load: () => employeePublicPassService.ensureToken(employee),
  });
  const form = useForm({
    start: { pin: '' },
    check: ({ pin }) => ({ pin: isPin(pin) ? undefined : 'Enter a PIN of 4 to 6 digits.' }),
    save: ({ pin }) => employeePublicPassService.setPin(employee.id, pin),
    onSaved: onClose,
    failedTitle: 'The PIN was not saved',
  });
  return (
    <KeyboardSafeFormModal
      visible
      title="Employee ID"
      subtitle={employee.fullName}
      onClose={() => form.leave(onClose)}
      maxWidth={420}
      preferredHeight={640}
    >
      <View style={atoms.gapMd}>
        {token ? (
          <LinkCard
            url={employeePublicPassService.buildUrl(token)}
            name={employee.fullName}
            hint="Scan it at the time clock, or open it on a phone to see hours and to ask for leave."
          />
        ) : null}
        <AppText translate={false} style={styles.code}>
          {employeeDigitalIdManualCode(employee)}
        </AppText>
        <TextField
          label="PIN for their own page"
          inputMode="numeric"
          secureTextEntry
          maxLength={6}
          {...form.text('pin')}
        />
        <KitButton label="Save PIN" tone="secondary" onPress={form.submit} busy={form.isSaving} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  code: { textAlign: 'center', fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
});
