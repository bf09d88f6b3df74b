import { type ReactNode, useEffect, useRef } from 'react';
import { type ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { inkOf } from '@/ui/colorMix';
import { colors, spacing } from '@/ui/tokens';
import { isMotionReduced } from '@/ui/useReducedMotion';
import { cardShadow } from './landing/cardShadow';
import { AccentSide, Promises } from './login/AccentSide';
import { DeviceAccess, useKnownHere } from './login/DeviceAccess';
import { LoginForm } from './login/LoginForm';
import { NewBusinessButton, NewBusinessCard, OtherWaysIn } from './login/NewBusinessCard';
import { type LoginPurpose, useLogin } from './login/useLogin';
import { ReadableDevice } from './ReadableDevice';
import { SignInPage } from './SignInPage';

/** From here on the other ways in stand beside the form. */
const WIDE = 860;

/** Opens the business app for whoever stands in front of this device. */
export function KorvelLoginScreen(purpose: LoginPurpose) {
  return (
    <ReadableDevice>
      <LoginPage {...purpose} />
    </ReadableDevice>
  );
}

function LoginPage(purpose: LoginPurpose) {
  const login = useLogin(purpose);
  const known = useKnownHere();
  const { vertical } = useBusinessWorkspace();
  const isWide = useWindowDimensions().width >= WIDE;
  const scroll = useRef<ScrollView>(null);
  const { problem } = login;

  useEffect(() => {
    // The error is told above the fields.
    if (problem) scroll.current?.scrollTo({ y: 0, animated: !isMotionReduced() });
  }, [problem]);

  if (login.isRestoring) return <KorvelLoadingScreen />;

  const accent = inkOf(vertical.accent);
  const form = <LoginForm login={login} accent={accent} />;
  const access = known ? <DeviceAccess {...known} accent={accent} /> : null;
  const shadow = cardShadow(vertical.accent);

  if (isWide) {
    return (
      <SignInPage maxWidth={920} scrollRef={scroll}>
        <View style={[styles.card, styles.wideCard, shadow]}>
          <View style={styles.formSide}>{form}</View>
          <AccentSide vertical={vertical}>
            {access ?? <Promises vertical={vertical} />}
            <NewBusinessCard login={login} accent={accent} />
          </AccentSide>
        </View>
      </SignInPage>
    );
  }
  return (
    <SignInPage maxWidth={480} scrollRef={scroll}>
      {/* Somebody who opens a new device has a business to set up, or logs in: the smallest phone shows both. */}
      {access ? <Card shadow={shadow}>{access}</Card> : <NewBusinessButton login={login} accent={accent} />}
      <Card shadow={shadow}>{form}</Card>
      {access ? (
        <Card shadow={shadow}>
          <NewBusinessCard login={login} accent={accent} />
        </Card>
      ) : (
        <OtherWaysIn login={login} />
      )}
    </SignInPage>
  );
}

function Card({ children, shadow }: { children: ReactNode; shadow: { boxShadow: string } }) {
  return <View style={[styles.card, styles.narrowCard, shadow]}>{children}</View>;
}

const styles = StyleSheet.create({
  card: { borderRadius: 28, backgroundColor: colors.surface },
  narrowCard: { padding: spacing.xl },
  wideCard: { flexDirection: 'row', overflow: 'hidden' },
  formSide: { flex: 1.15, justifyContent: 'center', padding: 40 },
});
