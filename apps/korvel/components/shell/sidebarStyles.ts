import { Platform, StyleSheet, type ViewStyle } from 'react-native';
import { colors, radii, spacing } from '@/ui/tokens';

/** The brand's own ring would drown in the dark of the menu. */
export const sidebarFocus: ViewStyle =
  Platform.OS === 'web' ? { outlineColor: '#8FEBDC', outlineOffset: -2 } : {};

export const sidebarStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 44,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderRadius: radii.md,
  },
  inRail: { justifyContent: 'center', paddingHorizontal: 0 },
  hovered: { backgroundColor: colors.sidebarItemHover },
  active: { backgroundColor: colors.sidebarItemActive },
});
