import type { ReactNode } from 'react';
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
  /** `current` as it was typed, where there is a PIN already. */
  save: (pin: string, current: string) => Promise<unknown>;
  /** Only who knows the present one chooses another. */
  asksForCurrent?: boolean;
  /** What else has to be read: above the fields, as a phone's keyboard hides what is below. */
  children?: ReactNode;
  onSaved: () => void;
  onClose: () => void;
}

/** Somebody chooses a PIN, typed twice: nobody can read it back to them. */
export function NewPinForm({
  title,
  subtitle,
  hint,
  save,
  asksForCurrent = false,
  children,
  onSaved,
  onClose,
}: NewPinFormProps) {
  const form = useForm({
    start: { current: '', pin: '', again: '' },
    check: ({ current, pin, again }) => ({
      current: asksForCurrent && !current ? 'Enter the present PIN.' : undefined,
      pin: isPin(pin) ? undefined : 'Enter a PIN of 4 to 6 digits.',
      again: pin === again ? undefined : 'The two PINs differ.',
    }),
    save: ({ current, pin }) => save(pin, current),
    onSaved,
    failedTitle: 'The PIN was not saved',
  });
  const digits = { inputMode: 'numeric', secureTextEntry: true, maxLength: 6 } as const;
  return (
    <FormDialog
      form={form}
      title={title}
      subtitle={subtitle}
      asTyped="subtitle"
      onClose={onClose}
      maxWidth={420}
      saveLabel="Save PIN"
    >
      <AppText muted>{hint}</AppText>
      {children}
      {asksForCurrent ? (
        <TextField
          label="Present PIN"
          hint="Forgotten? Your password or your recovery code will do."
          autoFocus
          secureTextEntry
          {...form.text('current')}
        />
      ) : null}
      <TextField label="New PIN" autoFocus={!asksForCurrent} {...digits} {...form.text('pin')} />
      <TextField label="The same PIN again" {...digits} {...form.text('again')} />
    </FormDialog>
  );
}
