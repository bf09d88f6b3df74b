import { StyleSheet } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { CircleUserRound } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

interface CashierButtonProps {
  name: string;
  onPress: () => void;
}

/** Who sells here now, and the way to the next one. */
export function CashierButton({ name, onPress }: CashierButtonProps) {
  return (
    <Tappable
      aria-label={fillText('{name} sells here. Switch Cashier', { name })}
      hitSlop={6}
      onPress={onPress}
      style={styles.button}
    >
      <CircleUserRound size={18} color={colors.brand} style={styles.picture} />
      <AppText translate={false} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 34,
    maxWidth: 130,
    // The picture alone.
    minWidth: 42,
    flexShrink: 1,
    overflow: 'hidden',
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    backgroundColor: 'rgba(255,255,255,0.92)',
  },
  picture: { flexShrink: 0 },
  name: { flexShrink: 1, color: colors.text, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
