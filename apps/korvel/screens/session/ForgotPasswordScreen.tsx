import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/replaceRoute';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import {
  resetPasswordWithRecoveryCode,
  sendPasswordReset,
} from '@/apps/korvel/services/session/cloudAuthService';
import {
  describeCodeFailure,
  describeRequestFailure,
  findCodeProblem,
  isEmailAddress,
  keepCodeDigits,
} from '@/apps/korvel/services/session/passwordRecovery';
import { fillText } from '@/platform/filledText';
import { AppText } from '@/ui/AppText';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { SignInCard, useSignInAccent } from './SignInCard';

type ForgotPasswordStage = 'request' | 'code' | 'done';

export interface ForgotPasswordScreenProps {
  loginPath?: string;
  productName?: string;
  /** Of somebody who came here from a link in an e-mail. */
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
  const [email, setEmail] = useState(knownEmail);
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const passwordField = useRef<TextInput>(null);
  const confirmationField = useRef<TextInput>(null);
  // Two quick presses both come before the button is drawn as busy.
  const isActing = useRef(false);
  const address = tidyEmail(email);

  async function act(
    work: () => Promise<unknown>,
    next: ForgotPasswordStage,
    tell: (failure: unknown) => string,
  ) {
    if (isActing.current) return;
    isActing.current = true;
    setIsBusy(true);
    setError(null);
    try {
      await work();
      setStage(next);
    } catch (failure) {
      setError(tell(failure));
    }
    isActing.current = false;
    setIsBusy(false);
  }

  function submitRequest() {
    if (!isEmailAddress(address)) {
      return setError(fillText('Enter the email you use to log in to {product}.', { product: productName }));
    }
    return act(() => sendPasswordReset(address), 'code', describeRequestFailure);
  }

  function submitCode() {
    const problem = findCodeProblem({ code, password, confirmation });
    if (problem) return setError(problem);
    return act(() => resetPasswordWithRecoveryCode(email, code, password), 'done', describeCodeFailure);
  }

  const input = (value: string, set: (text: string) => void): Partial<TextFieldProps> => ({
    value,
    onChangeText(text) {
      set(text);
      setError(null);
    },
    autoCapitalize: 'none',
    autoCorrect: false,
  });

  const back = (tone: 'primary' | 'quiet') => (
    <KitButton
      label="Back to Login"
      tone={tone}
      accent={accent}
      onPress={() => void replaceRoute(loginPath)}
    />
  );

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
            {...input(email, setEmail)}
            label="Email"
            placeholder="maria@example.com"
            keyboardType="email-address"
            autoComplete="email"
            returnKeyType="send"
            onSubmitEditing={submitRequest}
          />
          <ErrorLine error={error} />
          <View style={styles.buttons}>
            <KitButton
              label={isBusy ? 'Sending...' : 'Send reset code'}
              accent={accent}
              busy={isBusy}
              onPress={submitRequest}
            />
            {back('quiet')}
          </View>
        </Card>
      );
    case 'code':
      return (
        <Card
          text={fillText(
            'If an account exists for {email}, an email with a 6-digit code is on its way. Enter the code below and choose your new password.',
            { email: address },
          )}
        >
          <TextField
            {...input(code, (text) => setCode(keepCodeDigits(text)))}
            label="Reset code"
            placeholder="6-digit code"
            keyboardType="number-pad"
            autoComplete="one-time-code"
            textStyle={code ? styles.code : styles.emptyCode}
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => passwordField.current?.focus()}
          />
          <TextField
            {...input(password, setPassword)}
            ref={passwordField}
            label="New password"
            placeholder="New password (min. 8 characters)"
            secureTextEntry
            autoComplete="new-password"
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => confirmationField.current?.focus()}
          />
          <TextField
            {...input(confirmation, setConfirmation)}
            ref={confirmationField}
            label="Confirm new password"
            placeholder="Confirm new password"
            secureTextEntry
            autoComplete="new-password"
            returnKeyType="go"
            onSubmitEditing={submitCode}
          />
          <ErrorLine error={error} />
          <View style={styles.buttons}>
            <KitButton
              label={isBusy ? 'Resetting...' : 'Reset password'}
              accent={accent}
              busy={isBusy}
              onPress={submitCode}
            />
            <KitButton
              label="Send a new code"
              tone="quiet"
              accent={accent}
              disabled={isBusy}
              onPress={submitRequest}
            />
            {back('quiet')}
          </View>
        </Card>
      );
    case 'done':
      return (
        <Card
          text={fillText('Your password has been reset. Log in with {email} and your new password.', {
            email: address,
          })}
        >
          {back('primary')}
        </Card>
      );
  }
}

function Card({ text, children }: { text: string; children: ReactNode }) {
  return (
    <SignInCard title="Reset your password" text={text}>
      {children}
    </SignInCard>
  );
}

function ErrorLine({ error }: { error: string | null }) {
  return error ? (
    <AppText role="alert" style={styles.error}>
      {error}
    </AppText>
  ) : null;
}

const styles = StyleSheet.create({
  buttons: { gap: spacing.xs },
  emptyCode: { textAlign: 'center' },
  code: { textAlign: 'center', fontSize: 22, fontWeight: fontWeight.bold, letterSpacing: 8 },
  error: { color: colors.danger, fontWeight: fontWeight.medium },
});
