import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, spacing } from '@/ui/tokens';
import { useCashierViewSwitch } from './useCashierViewSwitch';
import { ViewSwitchIcon } from './viewSwitchIcon';

/** Says that this device shows cashiers less than its owner sees, and leads back. */
export function CashierViewBanner() {
  const { active, begin, prompt } = useCashierViewSwitch();
  if (!active) return null;
  return (
    <View style={styles.banner}>
      <ViewSwitchIcon size={16} color={colors.textMuted} />
      <AppText muted variant="caption" style={atoms.fill}>
        Cashier View · limited access
      </AppText>
      <KitButton compact tone="secondary" label="Return to Owner View" onPress={begin} />
      {prompt}
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
});
