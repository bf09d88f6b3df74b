import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

export interface NewPinFormProps {
  title: string;
  /** Whose it is. */
  subtitle?: string;
  hint: string;
  save: (pin: string) => Promise<unknown>;
  onSaved: () => void;
  onClose: () => void;
}

/** Somebody chooses a PIN, typed twice: nobody can read it back to them. */
export function NewPinForm({ title, subtitle, hint, save, onSaved, onClose }: NewPinFormProps) {
  const form = useForm({
    start: { pin: '', again: '' },
    check: ({ pin, again }) => ({
      pin: /^\d{4,6}$/.test(pin) ? undefined : 'Enter a PIN of 4 to 6 digits.',
      again: pin === again ? undefined : 'The two PINs differ.',
    }),
    save: ({ pin }) => save(pin),
    onSaved,
    failedTitle: 'The PIN was not saved',
  });
  const digits = { inputMode: 'numeric', secureTextEntry: true, maxLength: 6 } as const;
  return (
    <KeyboardSafeFormModal
      visible
      title={title}
      subtitle={subtitle}
      onClose={() => form.leave(onClose)}
      maxWidth={420}
      preferredHeight={400}
      footer={<KitButton label="Save PIN" onPress={form.submit} busy={form.isSaving} style={styles.grow} />}
    >
      <View style={styles.fields}>
        <AppText muted>{hint}</AppText>
        <TextField label="New PIN" autoFocus {...digits} {...form.text('pin')} />
        <TextField label="The same PIN again" {...digits} {...form.text('again')} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md }, grow: { flex: 1 } });
