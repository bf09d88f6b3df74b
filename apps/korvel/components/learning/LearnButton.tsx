import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { menuIcons } from '@/ui/icons/menuIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface LearnButtonProps {
  moduleId: string;
  compact?: boolean;
  /** Closes the menu that it stands in, which would lie over the guides. */
  onOpen?: () => void;
}

export function LearnButton({ moduleId, compact = false, onOpen }: LearnButtonProps) {
  return (
    <Tappable
      aria-label="Open guides"
      onPress={() => {
        onOpen?.();
        router.push(`/korvel/learning-center?module=${encodeURIComponent(moduleId)}`);
      }}
      style={styles.pill}
    >
      <menuIcons.GraduationCap color={colors.brand} size={compact ? 16 : 15} />
      {compact ? null : <AppText style={styles.label}>Learn</AppText>}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    minWidth: 36,
    minHeight: 36,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  label: { color: colors.brand, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
