/*
 * Shows one of two cards when the app fails to start: a quiet opening card while one recognised
 * fault is retried by itself, or an error card with a reference and a button. The choice falls
 * once per mount, from the error and a flag that outlives the component. On the automatic path an
 * effect sets that flag and starts a short timer; on the other path nothing happens until the
 * button is pressed.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { compactErrorMessage } from '@/apps/korvel/services/support/compactErrorMessage';
import { isMissingCode, reloadForMissingCode } from '@/apps/korvel/services/updates/missingCode';
import { hideSplash } from '@/platform/app/splash';
import { cardSurface } from '@/ui/cardSurface';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';

export interface StartupErrorBoundaryProps {
  error: Error;
  retry: () => Promise<void>;
}

const retryDelayMs = 32;
/**
 * Lives in the module because component state is lost on unmount. A later mount with the same
 * fault finds it set and shows the error card instead of retrying in a loop.
 */
let retriedByItself = false;

/**
 * Both name and message must match, the message in upper or lower case. An error that is null
 * fails at the name, so its message is never read.
 */
function isPassingFault(error: Error): boolean {
  return error?.name === 'TypeError' && /cannot convert symbol to string/i.test(compactErrorMessage(error));
}

/**
 * Stands in for the whole route tree, so it leans on nothing that may have failed: plain texts in English,
 * no provider, no store.
 */
export function StartupErrorBoundary({ error, retry }: StartupErrorBoundaryProps) {
  // Held in state because the effect below sets the flag: computed anew, the answer would turn
  // false on the next render and swap the opening card for the error card.
  const [retries] = useState(() => isPassingFault(error) && !retriedByItself);

  useEffect(() => {
    // The failure may have come before any screen could end the splash screen.
    hideSplash();
  }, []);

  useEffect(() => {
    if (!retries) return;
    // Set before the timer starts, so a mount that ends within the 32 ms has used up the automatic
    // retry too.
    retriedByItself = true;
    const timer = setTimeout(retry, retryDelayMs);
    return () => clearTimeout(timer);
  }, [retries, retry]);

  async function tryAgain() {
    // A reload is tried only for missing code. If it answers false, the ordinary retry still
    // follows.
    if (isMissingCode(error) && (await reloadForMissingCode())) return;
    await retry();
  }

  if (retries) {
    return (
      <Card title="Opening Korvel…">
        <Text style={styles.message}>Restoring your saved branch and offline workspace.</Text>
      </Card>
    );
  }
  const message = compactErrorMessage(error);
  return (
    <Card title="Morvane could not open">
      <Text style={styles.message}>
        The app hit a startup issue. Try opening it again. If this keeps happening, report this screen so it
        can be fixed.
      </Text>
      <Text selectable style={styles.reference}>
        {`Reference: ${error?.name || 'StartupError'}${message && ` - ${message}`}`}
      </Text>
      <Tappable onPress={tryAgain} style={styles.button}>
        <Text style={styles.buttonLabel}>Try Again</Text>
      </Tappable>
    </Card>
  );
}

function Card({ title, children }: { title: string; children: React.ReactNode }) {
  return (
    <View style={styles.screen}>
      <View role="alert" style={styles.card}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xxl,
    backgroundColor: businessBackground,
  },
  card: {
    width: '100%',
    maxWidth: 440,
    gap: spacing.md,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  title: { color: colors.text, fontSize: fontSize.display, fontWeight: fontWeight.bold },
  message: { color: colors.textMuted, fontSize: fontSize.bodyLarge, lineHeight: 21 },
  reference: { color: colors.neutralText, fontSize: fontSize.caption, lineHeight: 16 },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: sizing.buttonHeight,
    marginTop: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.brand,
  },
  buttonLabel: { color: colors.textOnBrand, fontSize: fontSize.subtitle, fontWeight: fontWeight.semibold },
});
