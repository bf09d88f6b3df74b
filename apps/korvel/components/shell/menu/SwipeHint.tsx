import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

export function SwipeHint({ onPress }: { onPress: () => void }) {
  return (
    <Tappable onPress={onPress} style={styles.hint}>
      <AppText style={styles.title}>Swipe again to open menu</AppText>
      <AppText style={styles.text}>
        Swipe once more or tap this notice to confirm and open the sidebar.
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  hint: {
    position: 'absolute',
    top: 96,
    left: spacing.md,
    zIndex: 35,
    maxWidth: 290,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderLeftWidth: 4,
    borderLeftColor: colors.brand,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  title: { color: colors.text, fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold },
  text: { color: colors.textMuted, fontSize: fontSize.body, lineHeight: 18 },
});
