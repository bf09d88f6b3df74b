import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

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
      pin: isPin(pin) ? undefined : 'Enter a PIN of 4 to 6 digits.',
      again: pin === again ? undefined : 'The two PINs differ.',
    }),
    save: ({ pin }) => save(pin),
    onSaved,
    failedTitle: 'The PIN was not saved',
  });
  const digits = { inputMode: 'numeric', secureTextEntry: true, maxLength: 6 } as const;
  return (
    <FormDialog
      form={form}
      title={title}
      subtitle={subtitle}
      onClose={onClose}
      maxWidth={420}
      preferredHeight={400}
      saveLabel="Save PIN"
    >
      <AppText muted>{hint}</AppText>
      <TextField label="New PIN" autoFocus {...digits} {...form.text('pin')} />
      <TextField label="The same PIN again" {...digits} {...form.text('again')} />
    </FormDialog>
  );
}
