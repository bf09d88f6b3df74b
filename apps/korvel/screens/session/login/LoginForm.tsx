import { Link } from 'expo-router';
import FingerprintPattern from 'lucide-react-native/icons/fingerprint-pattern';
import Lock from 'lucide-react-native/icons/lock';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGoogleSignIn } from '@/apps/korvel/components/session/useGoogleSignIn';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { Login } from './useLogin';

export function LoginForm({ login, accent }: { login: Login; accent: string }) {
  const { email, choices, choose, action, submit } = login;
  const [isShown, setIsShown] = useState(false);
  const hasGoogle = useGoogleSignIn();

  return (
    <View style={atoms.gapLg}>
      <View style={atoms.gapXs}>
        <AppText role="heading" style={styles.title}>
          Log in to your business
        </AppText>
        <AppText muted>Use the email and password of your account.</AppText>
      </View>
      {login.isLocked ? <Locked login={login} accent={accent} /> : null}
      <Problem login={login} />
      <TextField
        {...login.text('email')}
        label="Email"
        placeholder="maria@example.com"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="email"
      />
      <TextField
        {...login.text('password')}
        label="PIN or password"
        secureTextEntry={!isShown}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="current-password"
        returnKeyType="go"
        right={
          <Tappable aria-pressed={isShown} onPress={() => setIsShown(!isShown)} hitSlop={10}>
            <AppText style={styles.link}>{isShown ? 'Hide' : 'Show'}</AppText>
          </Tappable>
        }
      />
      <View style={styles.choices}>
        <View style={styles.choiceRow}>
          <CheckRow
            label="Remember my email"
            checked={choices.rememberMe}
            onChange={(rememberMe) => choose({ rememberMe })}
          />
          <Link push href={{ pathname: '/korvel/forgot-password', params: email ? { email } : {} }}>
            <AppText style={styles.link}>Forgot password?</AppText>
          </Link>
        </View>
        {login.canUnlock ? (
          <CheckRow
            label="Ask for my fingerprint or face when the app opens"
            checked={choices.biometricUnlock}
            onChange={(biometricUnlock) => choose({ biometricUnlock })}
          />
        ) : null}
      </View>
      <KitButton
        label="Log in"
        accent={accent}
        busy={action === 'login'}
        disabled={action !== null}
        onPress={submit}
      />
      {hasGoogle ? (
        <KitButton
          label="Continue with Google"
          tone="secondary"
          accent={accent}
          busy={action === 'google'}
          disabled={action !== null}
          onPress={login.continueWithGoogle}
        />
      ) : null}
      {login.canUnlock && !login.isLocked ? (
        <KitButton
          label="Unlock with fingerprint or face"
          tone="secondary"
          accent={accent}
          icon={<FingerprintPattern size={19} color={accent} />}
          disabled={action !== null}
          onPress={login.unlock}
        />
      ) : null}
    </View>
  );
}

/** Somebody is signed in here, and only has to show that it is them. */
function Locked({ login, accent }: { login: Login; accent: string }) {
  return (
    <View style={styles.locked}>
      <View style={atoms.line}>
        <Lock size={18} color={accent} />
        <AppText style={styles.lockedText}>Your business is still open here, and locked.</AppText>
      </View>
      <KitButton
        label="Unlock"
        accent={accent}
        icon={<FingerprintPattern size={19} color={colors.textOnBrand} />}
        busy={login.action === 'unlock'}
        disabled={login.action !== null}
        onPress={login.unlock}
      />
    </View>
  );
}

function Problem({ login }: { login: Login }) {
  const { problem, email } = login;
  if (!problem) return null;
  return (
    <View style={atoms.gapSm}>
      <UserFacingErrorCard {...problem.error} reportContext={{ route: '/korvel/login' }} />
      {problem.mustVerifyEmail ? (
        <KitButton
          label="Verify email"
          tone="secondary"
          onPress={() => void pushRoute(`/korvel/verify-email?email=${encodeURIComponent(email.trim())}`)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  title: { fontSize: 25, lineHeight: 31, fontWeight: fontWeight.bold, letterSpacing: -0.5 },
  choices: { gap: spacing.xs, marginTop: -spacing.xs },
  choiceRow: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: spacing.md,
  },
  link: { color: colors.brand, fontSize: 14, lineHeight: 20, fontWeight: fontWeight.semibold },
  locked: {
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.lg,
    backgroundColor: colors.accentSoft,
  },
  lockedText: { flex: 1, fontWeight: fontWeight.medium },
});
