import { TextField } from '@/ui/forms/TextField';
import { FormDialog, type FormDialogProps } from './FormDialog';
import { useForm } from './useForm';

interface ReasonDialogProps extends Omit<FormDialogProps, 'form'> {
  label?: string;
  placeholder?: string;
  /** Said where nothing was typed. */
  missing?: string;
  failedTitle: string;
  /** Does what the reason was asked for. */
  onGiven: (reason: string) => Promise<unknown>;
}

/** What was agreed and isn't carried out is cancelled with a reason: whoever meets it later reads why. */
export function ReasonDialog({
  label = 'Why is it cancelled?',
  placeholder,
  missing = 'Say why it is cancelled.',
  failedTitle,
  onGiven,
  children,
  ...frame
}: ReasonDialogProps) {
  const form = useForm({
    start: { reason: '' },
    check: ({ reason }) => ({ reason: reason.trim() ? undefined : missing }),
    save: ({ reason }) => onGiven(reason.trim()),
    onSaved: frame.onClose,
    failedTitle,
  });
  return (
    <FormDialog isDestructive alwaysFloating {...frame} form={form}>
      {children}
      <TextField multiline label={label} placeholder={placeholder} autoFocus {...form.longText('reason')} />
    </FormDialog>
  );
}
