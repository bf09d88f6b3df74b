import { router } from 'expo-router';
import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { compactErrorMessage } from '@/apps/korvel/services/support/compactErrorMessage';
import { hideSplash } from '@/platform/splash';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export function recoverToDashboard(): void {
  try {
    router.replace('/korvel/dashboard');
  } catch (error) {
    console.warn('[Korvel recovery navigation]', compactErrorMessage(error));
  }
}

/** In the place of a screen that could not be drawn. */
export function ScreenRecoveryCard({ reference, onRetry }: { reference: string; onRetry: () => void }) {
  // The very first screen may be the one that failed.
  useEffect(hideSplash, []);

  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.centre}>
      <View role="alert" style={styles.card}>
        <AppText style={styles.kicker}>SCREEN RECOVERY</AppText>
        <AppText variant="title" role="heading">
          This screen stopped safely
        </AppText>
        <AppText muted>
          Your other screens and saved data are still available. Retry this screen or return to Dashboard.
        </AppText>
        <AppText muted selectable translate={false} style={styles.reference}>
          {`Reference: ${reference}`}
        </AppText>
        <View style={styles.buttons}>
          <KitButton tone="secondary" label="Retry screen" style={styles.button} onPress={onRetry} />
          <KitButton label="Dashboard" style={styles.button} onPress={recoverToDashboard} />
        </View>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: businessBackground },
  centre: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.xl },
  card: {
    width: '100%',
    maxWidth: 460,
    gap: spacing.md,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  kicker: { color: colors.brand, fontSize: fontSize.caption, fontWeight: fontWeight.bold, letterSpacing: 1 },
  reference: { fontSize: 12, lineHeight: 17 },
  buttons: { flexDirection: 'row', gap: spacing.md, marginTop: spacing.sm },
  button: { flex: 1, paddingHorizontal: spacing.sm },
});
