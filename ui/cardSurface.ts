import { colors, shadows } from './tokens';

/** What makes a card stand out from its page. Corners and padding are the card's own. */
export const cardSurface = {
  borderWidth: 1,
  borderColor: colors.border,
  backgroundColor: colors.surface,
  ...shadows.card,
} as const;
