/*
 * Lays out a row under a thin dividing line, with an optional "Clear" button at its left end and
 * the caller's own action at its right. The look of the button is exported beside the row, so that
 * the action passed in as children can have the same size and type.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface PickerActionsProps {
  /** Without it there is no "Clear". */
  onClear?: () => void;
  /** The action on the right. */
  children: ReactNode;
}

/** The foot of the calendar and the clock. */
export function PickerActions({ onClear, children }: PickerActionsProps) {
  // With `space-between` a lone child would move to the left edge, so an empty View stands in for
  // a missing "Clear".
  return (
    <View style={styles.actions}>
      {onClear ? (
        <Tappable onPress={onClear} style={pickerActionStyles.action}>
          <AppText style={pickerActionStyles.label}>Clear</AppText>
        </Tappable>
      ) : (
        <View />
      )}
      {children}
    </View>
  );
}

export const pickerActionStyles = StyleSheet.create({
  action: {
    minHeight: 44,
    minWidth: 88,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.md,
  },
  label: { color: colors.textMuted, fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
});

const styles = StyleSheet.create({
  actions: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    marginTop: spacing.md,
    paddingTop: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
});
