import { sizing, spacing } from './tokens';

/** What a page shows beside its lists, in one column with their rows: those have the same margins outside theirs. */
export const pageColumn = {
  width: '100%',
  maxWidth: sizing.contentMaxWidth + 2 * spacing.md,
  alignSelf: 'center',
  paddingHorizontal: spacing.md,
} as const;
