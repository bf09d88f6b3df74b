/*
 * Shows the camera, turns the first code it reads into a route, and replaces the page with that
 * route. The caller decides through routeOf which codes are good and where they lead. A refused
 * code swaps the camera for its error until the person taps to scan again. Where codes can't be
 * read, or the camera fails, an explanation takes the camera's place.
 */
import { lazy, Suspense, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useSignInAccent } from '@/apps/korvel/screens/session/SignInCard';
import { openDeviceSettings } from '@/platform/page/links';
import { readsCodes } from '@/platform/scanning/readsCodes';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { colors, radii } from '@/ui/tokens';

/**
 * Loaded when it is first rendered, so a device that starts out without a camera doesn't fetch it
 * at all.
 */
const CodeCamera = lazy(() => import('@/platform/scanning/CodeCamera'));

export interface ConnectionScannerProps {
  /** The page that a code leads to; throws a sentence for one that is of no use here. */
  routeOf: (code: string) => string;
  hint: string;
  refused: string;
  /**
   * Shown when routeOf throws something without a message.
   */
  otherwise: string;
}

/** The camera, for the code that another device shows. */
export function ConnectionScanner({ routeOf, hint, refused, otherwise }: ConnectionScannerProps) {
  const accent = useSignInAccent();
  // A ref changes at once, whereas a state would wait for the next render and let a second reading
  // of the same code through.
  const isTaken = useRef(false);
  const [error, setError] = useState('');
  // Starts as failed where readsCodes() says no. Nothing sets it back, so "Scan again" doesn't
  // bring back a camera that has failed.
  const [hasFailed, setFailed] = useState(!readsCodes());

  /** A code in front of the camera is read many times a second. */
  function take(code: string) {
    if (isTaken.current) return;
    // Set before the route is worked out, and left set on success, so that codes read while the
    // page is being replaced don't navigate again.
    isTaken.current = true;
    try {
      void replaceRoute(routeOf(code));
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || otherwise);
    }
  }

  if (error) {
    return (
      <View style={atoms.gapMd}>
        <AppText aria-live="polite" style={atoms.danger}>
          {error}
        </AppText>
        <KitButton
          label="Scan again"
          accent={accent}
          onPress={() => {
            // Without this, take would ignore every code after the first refused one.
            isTaken.current = false;
            setError('');
          }}
        />
      </View>
    );
  }
  // Given `ask`, it offers to request access; without it, it leads to the device settings, if the
  // platform can open them. CodeCamera receives the function itself, and the failed state calls it
  // with no argument.
  const noCamera = (ask?: () => void) => (
    <View style={styles.refused}>
      <KitEmptyState title="Camera access is needed" subtitle={refused} />
      {ask ? <KitButton label="Allow camera and scan" accent={accent} onPress={ask} /> : null}
      {openDeviceSettings && !ask ? (
        <KitButton
          label="Open device settings"
          tone="secondary"
          accent={accent}
          onPress={openDeviceSettings}
        />
      ) : null}
    </View>
  );
  return (
    <View style={atoms.gapSm}>
      <View style={styles.picture}>
        {hasFailed ? (
          noCamera()
        ) : (
          <Suspense>
            <CodeCamera onCode={take} onFailure={() => setFailed(true)} refused={noCamera}>
              <View pointerEvents="none" style={styles.frame} />
            </CodeCamera>
          </Suspense>
        )}
      </View>
      {hasFailed ? null : (
        <AppText muted variant="caption" style={atoms.centered}>
          {hint}
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  refused: { alignItems: 'center', gap: 8, padding: 16 },
  picture: {
    height: 300,
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: radii.lg,
    backgroundColor: colors.surfaceSubtle,
  },
  frame: {
    alignSelf: 'center',
    width: 210,
    height: 210,
    borderRadius: radii.lg,
    borderWidth: 3,
    borderColor: '#FFFFFF',
  },
});
