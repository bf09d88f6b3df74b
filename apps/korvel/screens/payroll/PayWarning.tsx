import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, radii, spacing } from '@/ui/tokens';

/** Something about pay that has to be looked at, and beside it what mends it. */
export const PayWarning = ({ text, children }: { text: string; children?: ReactNode }) => (
  <View style={styles.warning}>
    <AppText style={[atoms.fill, styles.text]}>{text}</AppText>
    {children}
  </View>
);

const styles = StyleSheet.create({
  warning: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
  },
  text: { color: '#7A4100' },
});
