import { colors, radii, shadows, spacing } from './tokens';

/** What makes a card stand out from its page. Corners and padding are the card's own. */
export const cardSurface = {
  borderWidth: 1,
  borderColor: colors.border,
  backgroundColor: colors.surface,
  ...shadows.card,
} as const;

/** One of several things on a card, in a frame of its own. */
export const framedPart = {
  gap: spacing.sm,
  padding: spacing.md,
  borderRadius: radii.md,
  borderWidth: 1,
  borderColor: colors.border,
} as const;
