import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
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

/** Puts an alert away that somebody has read. */
export const CloseAlert = ({ name, onPress }: { name: string; onPress: () => void }) => (
  <Tappable aria-label={name} onPress={onPress} style={styles.close}>
    <X size={20} color={colors.danger} />
  </Tappable>
);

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
  // The button reaches to the edge, where a thumb finds it.
  close: { width: 44, height: 44, marginRight: -spacing.md, alignItems: 'center', justifyContent: 'center' },
});
