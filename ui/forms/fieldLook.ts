import { colors, fontSize, fontWeight } from '@/ui/tokens';

/** What all fields have in common, whatever they hold. Size and corners are each field's own. */
export const fieldLook = {
  label: {
    color: colors.textMuted,
    fontSize: fontSize.caption,
    lineHeight: 15,
    fontWeight: fontWeight.semibold,
  },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  wrong: { borderColor: colors.danger },
} as const;
