import { StyleSheet, View } from 'react-native';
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
      <AppText translate={false} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      <View style={styles.picture}>
        <CircleUserRound size={18} color={colors.brand} />
      </View>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  // Where there is no room for the name and the picture, the picture is on a second line, out of sight.
  button: {
    flexDirection: 'row-reverse',
    flexWrap: 'wrap',
    justifyContent: 'center',
    columnGap: 6,
    height: 34,
    maxWidth: 130,
    minWidth: 56,
    flexShrink: 10_000,
    overflow: 'hidden',
    paddingHorizontal: spacing.sm,
    borderRadius: radii.pill,
    backgroundColor: 'rgba(255,255,255,0.92)',
  },
  picture: { height: 34, justifyContent: 'center' },
  name: {
    maxWidth: 90,
    color: colors.text,
    fontSize: fontSize.body,
    lineHeight: 34,
    fontWeight: fontWeight.semibold,
  },
});
