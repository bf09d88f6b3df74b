/*
 * Leads through three stages: ask for an address, enter the code with a new password, and confirm.
 * Each stage gives way to the next only when its call to the auth service succeeds. The address
 * and the code entry are separate sets of fields in the same component, so the address typed first
 * is still at hand later. Both submits check their own fields and then go through attempt, which
 * names the running action for the buttons and turns a failure into a notice.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useFields } from '@/apps/korvel/components/forms/useFields';
import { dismissToRoute } from '@/apps/korvel/components/shell/openRoute';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import {
  resetPasswordWithRecoveryCode,
  sendPasswordReset,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import {
  type CodeEntry,
  checkCodeEntry,
  describeCodeFailure,
  describeRequestFailure,
  keepCodeDigits,
} from '@/apps/korvel/services/session/login/passwordRecovery';
import { fillText } from '@/platform/values/filledText';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { SignInCard, useSignInAccent } from './SignInCard';

/**
 * Moves forward only; a failure leaves the stage where it is.
 */
type ForgotPasswordStage = 'request' | 'code' | 'done';

/** A message under the fields. */
interface Notice {
  text: string;
  /**
   * Left out for failures. It decides both the colour and whether the line has the role of a
   * status or an alert.
   */
  isGood?: boolean;
}

export interface ForgotPasswordScreenProps {
  /**
   * Must not contain a query of its own, because the last stage appends one that starts with a
   * question mark.
   */
  loginPath?: string;
  productName?: string;
  /** The address of somebody who has typed it on another page, or came from a link in an e-mail. */
  email?: string;
}

/** A new password for whoever receives the code that is sent to the e-mail address. */
export function ForgotPasswordScreen({
  loginPath = '/korvel/login',
  productName = 'Korvel',
  email: knownEmail = '',
}: ForgotPasswordScreenProps) {
  const accent = useSignInAccent();
  const [stage, setStage] = useState<ForgotPasswordStage>('request');
  const [notice, setNotice] = useState<Notice | null>(null);
  // Two names, so that the code stage can show which of its buttons is at work while both are
  // disabled.
  const { action, act } = useAction<'request' | 'reset'>();
  const onChange = () => setNotice(null);
  const request = useFields({
    start: { email: knownEmail },
    // Tests the tidied address, the same form that is later sent, so the check and the request
    // cannot disagree.
    check: ({ email }) => ({
      email: isEmailAddress(tidyEmail(email))
        ? undefined
        : fillText('Enter the email you use to log in to {product}.', { product: productName }),
    }),
    onSubmit: () => void submitRequest(),
    onChange,
  });
  const entry = useFields<CodeEntry>({
    start: { code: '', password: '', confirmation: '' },
    check: checkCodeEntry,
    onSubmit: () => void submitCode(),
    onChange,
  });
  // Worked out anew on each draw from the first form. That form is not drawn in the code stage, so
  // a new code and the reset itself use the address that was entered before.
  const address = tidyEmail(request.values.email);
  const { code } = entry.values;

  // Runs work under a name and shows describe's text if it fails. The rejection is caught here, so
  // act sees the work end normally. The old notice is cleared inside the callback and therefore
  // goes when the work starts, not before.
  const attempt = (
    name: 'request' | 'reset',
    work: () => Promise<void>,
    describe: (failure: unknown) => string,
  ) =>
    act(name, () => {
      setNotice(null);
      return work().catch((failure: unknown) => setNotice({ text: describe(failure) }));
    });

  // Serves the first request and the repeat. The steps after the await run only once the sending
  // has succeeded, so a failed repeat keeps the code already typed. stage is the value from the
  // draw that started the call: 'request' the first time, which gives no notice, and 'code' on a
  // repeat.
  async function requestCode() {
    await sendPasswordReset(address);
    // Nothing else on the page tells that another one was sent, which makes the old one useless.
    if (stage === 'code') setNotice({ text: 'A new code is on its way.', isGood: true });
    entry.change({ code: '' });
    setStage('code');
  }

  async function resetPassword() {
    // The confirmation is not sent; it matters only to the check before this.
    await resetPasswordWithRecoveryCode(address, code, entry.values.password);
    setStage('done');
  }

  // Also behind the button for a new code. With a wrong address it returns undefined and sends
  // nothing.
  function submitRequest() {
    if (request.areRight()) return attempt('request', requestCode, describeRequestFailure);
  }

  function submitCode() {
    if (entry.areRight()) return attempt('reset', resetPassword, describeCodeFailure);
  }

  // Spread after the field's own props, so these two win over them.
  const asTyped = { autoCapitalize: 'none', autoCorrect: false } as const;

  const back = (tone: 'primary' | 'quiet', route = loginPath) => (
    <KitButton label="Back to Login" tone={tone} accent={accent} onPress={() => void dismissToRoute(route)} />
  );

  // Each stage returns its own card. A fourth stage would need a case here, or the screen would
  // return nothing.
  switch (stage) {
    case 'request':
      return (
        <Card
          text={fillText(
            "Enter your {product} login email and we'll send you a 6-digit reset code. You need an internet connection for this step.",
            { product: productName },
          )}
        >
          <TextField
            {...request.text('email')}
            {...asTyped}
            label="Email"
            placeholder="maria@example.com"
            keyboardType="email-address"
            autoComplete="email"
            returnKeyType="send"
          />
          <NoticeLine notice={notice} accent={accent} />
          <View style={atoms.gapXs}>
            <KitButton
              label={action ? 'Sending...' : 'Send reset code'}
              accent={accent}
              busy={action !== null}
              onPress={submitRequest}
            />
            {back('quiet')}
          </View>
        </Card>
      );
    case 'code':
      // onChangeText stands after the spread and replaces the one from entry.text, so only what
      // keepCodeDigits lets through reaches the code field.
      return (
        <Card
          text={fillText(
            'If an account exists for {email}, an email with a 6-digit code is on its way. Enter the code below and choose your new password.',
            { email: address },
          )}
        >
          <TextField
            {...entry.text('code')}
            {...asTyped}
            onChangeText={(text) => entry.change({ code: keepCodeDigits(text) })}
            label="Reset code"
            placeholder="6-digit code"
            keyboardType="number-pad"
            autoComplete="one-time-code"
            textStyle={code ? styles.code : atoms.centered}
          />
          <TextField
            {...entry.text('password')}
            {...asTyped}
            label="New password"
            placeholder="New password (min. 8 characters)"
            secureTextEntry
            autoComplete="new-password"
          />
          <TextField
            {...entry.text('confirmation')}
            {...asTyped}
            label="Confirm new password"
            placeholder="Confirm new password"
            secureTextEntry
            autoComplete="new-password"
            returnKeyType="go"
          />
          <NoticeLine notice={notice} accent={accent} />
          <View style={atoms.gapXs}>
            <KitButton
              label={action === 'reset' ? 'Resetting...' : 'Reset password'}
              accent={accent}
              busy={action === 'reset'}
              disabled={action !== null}
              onPress={submitCode}
            />
            <KitButton
              label="Send a new code"
              tone="quiet"
              accent={accent}
              busy={action === 'request'}
              disabled={action !== null}
              onPress={submitRequest}
            />
            {back('quiet')}
          </View>
        </Card>
      );
    case 'done':
      // The address is encoded because it travels in a query: '@' becomes %40, and '+' becomes %2B
      // where it could otherwise be read as a space.
      return (
        <Card
          text={fillText('Your password has been reset. Log in with {email} and your new password.', {
            email: address,
          })}
        >
          {back('primary', `${loginPath}?skipRestore=1&email=${encodeURIComponent(address)}`)}
        </Card>
      );
  }
}

/**
 * Declared outside the screen to stay the same component between draws. Inside, React would mount
 * it anew at each keystroke and the field would lose its focus.
 */
function Card({ text, children }: { text: string; children: ReactNode }) {
  return (
    <SignInCard title="Reset your password" text={text}>
      {children}
    </SignInCard>
  );
}

function NoticeLine({ notice, accent }: { notice: Notice | null; accent: string }) {
  if (!notice) return null;
  const { text, isGood } = notice;
  return (
    <AppText role={isGood ? 'status' : 'alert'} style={[styles.notice, isGood && { color: accent }]}>
      {text}
    </AppText>
  );
}

/**
 * The wide letter spacing of code is applied only when something has been typed, so the
 * placeholder is not stretched by it. notice is red by default, and NoticeLine lays the accent
 * over it for good news.
 */
const styles = StyleSheet.create({
  code: { textAlign: 'center', fontSize: 22, fontWeight: fontWeight.bold, letterSpacing: 8 },
  notice: { color: colors.danger, fontWeight: fontWeight.medium },
});
