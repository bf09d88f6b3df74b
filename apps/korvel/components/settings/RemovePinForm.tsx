/*
 * Asks for the present PIN in a dialog and passes what was typed to the caller's `remove`. The
 * form object holds the text and the save step, and the dialog gets that same object, so field and
 * save button work on one state.
 */
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

export interface RemovePinFormProps {
  title: string;
  /** Says what nobody is asked for any more. */
  hint: string;
  remove: (current: string) => Promise<unknown>;
  onRemoved: () => void;
  onClose: () => void;
}

export function RemovePinForm({ title, hint, remove, onRemoved, onClose }: RemovePinFormProps) {
  const form = useForm({
    start: { current: '' },
    // Only an empty field is stopped here. A typed '12' passes and goes on to `remove`, since the
    // field also takes a password or a recovery code.
    check: ({ current }) => ({ current: current ? undefined : 'Enter the present PIN.' }),
    save: ({ current }) => remove(current),
    onSaved: onRemoved,
    failedTitle: 'Failed to remove PIN.',
  });
  return (
    <FormDialog form={form} title={title} onClose={onClose} maxWidth={420} saveLabel="Remove PIN">
      <AppText muted>{hint}</AppText>
      <TextField
        label="Present PIN"
        hint="Forgotten? Your password or your recovery code will do."
        autoFocus
        secureTextEntry
        {...form.text('current')}
      />
    </FormDialog>
  );
}
