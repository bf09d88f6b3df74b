import { Platform, StyleSheet, type ViewStyle } from 'react-native';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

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
  label: {
    flex: 1,
    color: colors.textOnBrand,
    fontSize: fontSize.bodyLarge,
    lineHeight: 18,
    fontWeight: fontWeight.medium,
  },
  inRail: { justifyContent: 'center', minWidth: 38, paddingHorizontal: 0 },
  hovered: { backgroundColor: colors.sidebarItemHover },
  active: { backgroundColor: colors.sidebarItemActive },
});
