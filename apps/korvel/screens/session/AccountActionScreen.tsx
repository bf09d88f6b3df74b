/*
 * Draws one form for four account errands, where the mode chooses the wording, the fields and the
 * check. The button and the keyboard's submit key both lead to submit, which gives run to
 * useAction. run passes the mode and the field values to runAuthAction, whose outcome either names
 * a route that replaces this page or carries a status text to show above the buttons. A failure
 * goes through mapAuthActionError and appears as an error card.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useFields } from '@/apps/korvel/components/forms/useFields';
import { dismissToRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import {
  type AuthActionEntry,
  type AuthActionMode,
  mapAuthActionError,
  runAuthAction,
  validateNewPassword,
} from '@/apps/korvel/services/session/accounts/accountActions';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { SignInCard, useSignInAccent } from './SignInCard';

/**
 * Keyed by AuthActionMode, so a mode added there does not compile until it has its wording here.
 */
const pages: Readonly<
  Record<AuthActionMode, { title: string; subtitle: string; button: string; note?: string }>
> = {
  forgot: {
    title: 'Forgot Password',
    subtitle: 'Send a reset link to the owner or staff email.',
    button: 'Send Reset Link',
  },
  reset: {
    title: 'Reset Password',
    subtitle: 'Enter a new password after opening the link in your email.',
    button: 'Save New Password',
  },
  verify: {
    title: 'Verify Email',
    subtitle: 'Resend the verification email for this Korvel account.',
    button: 'Send Verification Email',
  },
  invite: {
    title: 'Accept Invitation',
    subtitle: 'Accept a business invitation saved on this device.',
    button: 'Accept Invitation',
    note: 'Were you invited by email? Open the link in that email, or log in with that email address. No ID is needed.',
  },
};

export interface KorvelAuthActionScreenProps {
  mode: AuthActionMode;
  /**
   * Only a starting value for its field, which is drawn in the invite mode alone.
   */
  prefillInvitationId?: string;
  prefillEmail?: string;
}

/** One small form for what an account needs now and then. */
export function KorvelAuthActionScreen({
  mode,
  prefillInvitationId = '',
  prefillEmail = '',
}: KorvelAuthActionScreenProps) {
  const accent = useSignInAccent();
  const sayKey = useKeyedText();
  // A width of 419 stacks the buttons, 420 puts them side by side.
  const isNarrow = useWindowDimensions().width < 420;
  // The three values exist in each mode, drawn or not, and go to runAuthAction together. In the
  // reset mode, for example, the e-mail stays what prefillEmail gave.
  const fields = useFields<AuthActionEntry>({
    start: { email: prefillEmail, password: '', invitationId: prefillInvitationId },
    // Judges only what the mode needs: a field that is not drawn must not block the form. An
    // e-mail of nothing but spaces counts as missing; its form is not checked here, and neither is
    // the invitation ID.
    check: ({ email, password }) =>
      mode === 'reset'
        ? { password: validateNewPassword(password) }
        : { email: email.trim() ? undefined : 'Enter your email address.' },
    onSubmit: () => void submit(),
  });
  const { action, act } = useAction<'submit'>();
  const isBusy = action !== null;
  const [status, setStatus] = useState('');
  const [error, setError] = useState<UserFacingError | null>(null);
  const { title, subtitle, button, note } = pages[mode];

  // The spread comes first so that the settings below it win, which makes the submit key send the
  // form from whichever field has the focus.
  const field = (name: keyof AuthActionEntry) => ({
    ...fields.text(name),
    autoCapitalize: 'none' as const,
    autoCorrect: false,
    onSubmitEditing: submit,
  });

  function submit() {
    return act('submit', run);
  }

  async function run() {
    setError(null);
    setStatus('');
    // Comes after the clearing, so a failed check also takes away the message of the last try, and
    // before runAuthAction, so nothing is sent.
    if (!fields.areRight()) return;
    try {
      const outcome = await runAuthAction(mode, fields.values);
      // The await lets a failed change of route reach the catch below too.
      if ('route' in outcome) await replaceRoute(outcome.route);
      else setStatus(outcome.status);
    } catch (failure) {
      setError(mapAuthActionError(failure));
    }
  }

  return (
    <SignInCard title={title} text={subtitle}>
      {mode === 'reset' ? (
        <TextField
          {...field('password')}
          label="New Password"
          placeholder="At least 8 characters"
          secureTextEntry
          autoComplete="new-password"
        />
      ) : (
        <TextField
          {...field('email')}
          label="Email"
          placeholder="maria@example.com"
          keyboardType="email-address"
          autoComplete="email"
        />
      )}
      {mode === 'invite' ? (
        <TextField {...field('invitationId')} label="Invitation ID" placeholder="invite-..." />
      ) : null}
      {error ? (
        <UserFacingErrorCard
          {...error}
          reportContext={{ route: `/korvel/${mode}` }}
          onDismiss={() => setError(null)}
        />
      ) : null}
      {status ? (
        <AppText role="status" style={[styles.status, { color: accent }]}>
          {status}
        </AppText>
      ) : null}
      <View style={isNarrow ? styles.column : atoms.rowMd}>
        <KitButton
          label={sayKey('back_to_login')}
          tone="secondary"
          accent={accent}
          style={isNarrow ? undefined : styles.cell}
          onPress={() => void dismissToRoute('/korvel/login')}
        />
        <KitButton
          label={isBusy ? 'Working...' : button}
          accent={accent}
          disabled={isBusy}
          style={isNarrow ? undefined : styles.cell}
          onPress={submit}
        />
      </View>
      {note ? (
        <AppText muted style={styles.note}>
          {note}
        </AppText>
      ) : null}
    </SignInCard>
  );
}

/**
 * column-reverse draws the later child on top, so on a narrow window the main button stands above
 * the way back to login. cell belongs to the row alone, where flex gives both buttons the same
 * width.
 */
const styles = StyleSheet.create({
  status: { fontWeight: fontWeight.medium },
  column: { flexDirection: 'column-reverse', gap: spacing.sm },
  cell: { flex: 1, paddingHorizontal: spacing.md },
  note: { fontSize: 14, lineHeight: 20 },
});
