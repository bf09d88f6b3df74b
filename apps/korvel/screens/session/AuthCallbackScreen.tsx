/*
 * Finishes a sign-in from the parameters of the address that opened the page. The effect starts
 * this on the first draw, and finish then moves to the route that finishSignInCallback gives. The
 * spinner card stays for as long as there is no error; a failure swaps it for a card with a way
 * back to login and, where allowed, a retry.
 */
import { useLocalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { callbackAddress } from '@/apps/korvel/services/session/cloudSignIn/authCallbacks';
import {
  describeCallbackFailure,
  finishSignInCallback,
  leaveFailedCallback,
} from '@/apps/korvel/services/session/cloudSignIn/signInCallback';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { KitButton } from '@/ui/kit/KitButton';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { colors } from '@/ui/tokens';
import { SignInCard, useSignInAccent } from './SignInCard';

/** The page to which Google's sign-in page and the links in e-mails come back. */
export function AuthCallbackScreen() {
  const parameters = useLocalSearchParams();
  const accent = useSignInAccent();
  const [error, setError] = useState<UserFacingError | null>(null);
  const [isLeaving, setIsLeaving] = useState(false);
  // A ref and not state: it changes at once and without a new draw, so an effect that React runs
  // twice in development finds it already set.
  const hasBegun = useRef(false);
  // A sign-in that the provider refused stays refused.
  const canRetry = error?.kind !== 'USER_ACTION_NEEDED' && !parameters.error;
  // Whatever is not 'tovani', a missing parameter included, becomes 'korvel', so the routes built
  // below have just two possible beginnings.
  const edition = firstValue(parameters.workspaceApp) === 'tovani' ? 'tovani' : 'korvel';

  async function finish() {
    // Brings the spinner back during a retry, which calls finish directly and so is not stopped by
    // hasBegun.
    setError(null);
    try {
      await replaceRoute(await finishSignInCallback(callbackAddress(parameters)));
    } catch (failure) {
      setError(describeCallbackFailure(failure));
    }
  }

  // An effect event reads the current parameters without making the effect depend on them.
  const begin = useEffectEvent(() => {
    // A code works once, however often the page is drawn.
    if (hasBegun.current) return;
    hasBegun.current = true;
    void finish();
  });
  useEffect(() => begin(), []);

  async function leave() {
    setIsLeaving(true);
    // Awaited first, so the login page opens only when this has ended.
    await leaveFailedCallback();
    await replaceRoute(`/${edition}/login`);
  }

  if (!error) {
    return (
      <SignInCard
        title="Signing you in…"
        text="One moment while we verify your account."
        picture={
          <View style={styles.ring}>
            <SpinnerRing diameter={48} thickness={4} color={accent} trackColor={colors.accentSoft} />
          </View>
        }
      />
    );
  }
  return (
    <SignInCard title="Sign-in Failed">
      <UserFacingErrorCard
        {...error}
        reportContext={{ route: `/${edition}/auth-callback` }}
        onRetry={canRetry ? () => void finish() : undefined}
      />
      <KitButton
        label={edition === 'tovani' ? 'Back to Tovani Login' : 'Back to Login'}
        tone="secondary"
        accent={accent}
        busy={isLeaving}
        onPress={leave}
      />
    </SignInCard>
  );
}

const styles = StyleSheet.create({
  ring: { alignItems: 'flex-start' },
});
