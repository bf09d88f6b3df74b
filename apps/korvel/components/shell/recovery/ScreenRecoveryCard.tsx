/*
 * Draws the card that takes a failed screen's place and offers two ways out: the caller's onRetry,
 * or a change of route to the dashboard. It keeps no state of its own, so whoever renders it
 * supplies the reference and decides what a retry does. On mount it also ends the splash screen,
 * which could otherwise go on covering the card.
 */
import { router } from 'expo-router';
import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { compactErrorMessage } from '@/apps/korvel/services/support/compactErrorMessage';
import { hideSplash } from '@/platform/app/splash';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { radii, spacing } from '@/ui/tokens';

function recoverToDashboard(): void {
  try {
    // Replacing instead of pushing keeps the broken screen out of the history, so that going back
    // does not open it again.
    router.replace('/korvel/dashboard');
  } catch (error) {
    // A throw from the router ends here as a warning. The card stays in place and both of its
    // buttons can be pressed again.
    console.warn('[Korvel recovery navigation]', compactErrorMessage(error));
  }
}

/** Stands in the place of a screen that could not be drawn. */
export function ScreenRecoveryCard({ reference, onRetry }: { reference: string; onRetry: () => void }) {
  // The very first screen may be the one that failed.
  useEffect(hideSplash, []);

  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.centre}>
      <View role="alert" style={styles.card}>
        <KitEmptyState
          picture={menuPictures.accessories}
          title="This screen stopped safely"
          subtitle="Your other screens and saved data are still available. Retry this screen or return to Dashboard."
        >
          <View style={styles.buttons}>
            <KitButton tone="secondary" label="Retry screen" style={styles.button} onPress={onRetry} />
            <KitButton label="Dashboard" style={styles.button} onPress={recoverToDashboard} />
          </View>
          <AppText muted selectable translate={false} style={styles.reference}>
            {`Reference: ${reference}`}
          </AppText>
        </KitEmptyState>
      </View>
    </ScrollView>
  );
}

/**
 * The content grows with flexGrow, so a short card is centred and one taller than the window can
 * still be scrolled.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: businessBackground },
  centre: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.xl },
  card: {
    width: '100%',
    maxWidth: 460,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  reference: { fontSize: 12, lineHeight: 17, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: spacing.md, marginTop: spacing.sm },
  button: { flexGrow: 1, paddingHorizontal: spacing.sm },
});
