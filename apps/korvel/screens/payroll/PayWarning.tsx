import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, radii, spacing } from '@/ui/tokens';

interface PayWarningProps {
  text: string;
  /** What can be done about it, where no button does. */
  more?: string;
  children?: ReactNode;
}

/** Something about pay that has to be looked at, and beside it what mends it. */
export const PayWarning = ({ text, more, children }: PayWarningProps) => (
  <View style={styles.warning}>
    <View style={[atoms.fill, atoms.gapSm]}>
      <AppText style={styles.text}>{text}</AppText>
      {more ? <AppText style={styles.text}>{more}</AppText> : null}
    </View>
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
