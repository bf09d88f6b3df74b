import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** Says that the till takes orders, and leads back: whoever overlooks it would sell nothing all day. */
export function AdvanceModeBar({ onLeave }: { onLeave: () => void }) {
  return (
    <View style={styles.bar}>
      <AppText numberOfLines={2} style={styles.text}>
        Advance order: for another day
      </AppText>
      <KitButton compact tone="secondary" label="Back to selling" onPress={onLeave} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingVertical: spacing.xs,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  text: { flex: 1, color: colors.brandDark, fontWeight: fontWeight.bold },
});
