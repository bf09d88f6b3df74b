import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface TillAlertProps {
  title: string;
  children: ReactNode;
  /** Buttons for what can be done about it. */
  acts: ReactNode;
}

/**
 * Tells what is wrong with the goods of the customer who stands there: it is read out, and holds up nothing.
 */
export function TillAlert({ title, children, acts }: TillAlertProps) {
  return (
    <View aria-live="assertive" style={styles.alert}>
      <View style={atoms.fill}>
        <AppText style={styles.title}>{title}</AppText>
        {children}
      </View>
      {acts}
    </View>
  );
}

const styles = StyleSheet.create({
  alert: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.dangerSoft,
  },
  title: { color: colors.danger, fontWeight: fontWeight.bold },
});
