import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

export interface ForgottenPinFormProps {
  onProved: () => void;
  onClose: () => void;
}

/** Lets an owner back who has forgotten the Owner PIN, also without a network. */
export function ForgottenPinForm({ onProved, onClose }: ForgottenPinFormProps) {
  const email = useVerifiedKorvelSession()?.email;
  const form = useForm({
    start: { proof: '' },
    check: ({ proof }) => ({ proof: proof ? undefined : 'Enter your password or your recovery code.' }),
    save: async ({ proof }) => {
      if (await isOwnPassword(proof)) return;
      throw new WrongFields({ proof: 'This is neither your password nor your recovery code.' });
    },
    onSaved: onProved,
    failedTitle: 'This could not be checked',
  });
  return (
    <FormDialog
      form={form}
      title="Forgotten the Owner PIN?"
      onClose={onClose}
      maxWidth={420}
      saveLabel="Return to Owner View"
    >
      <AppText muted>
        Your password leads back, or the recovery code that you wrote down with the PIN. Then choose a new PIN
        under Settings.
      </AppText>
      <TextField label="Password or recovery code" autoFocus secureTextEntry {...form.text('proof')} />
      {email ? (
        <AppText muted variant="caption">
          You have neither? Log out, and “Forgot password?” there gives you a password by email.
        </AppText>
      ) : null}
    </FormDialog>
  );
}
