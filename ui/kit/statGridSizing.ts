import { breakpoints } from '@/ui/tokens';

/** Reads the window's width, not the grid's own: a grid in a narrow rail is sized as if it had the window. */
export function statGridSizing(windowWidth: number, statCount: number) {
  const compact = windowWidth < breakpoints.mobile;
  const count = Math.max(1, statCount);
  const available = Math.max(240, windowWidth - (compact ? 32 : 96));
  const gaps = (count - 1) * (compact ? 8 : 12);
  const tight = (available - gaps) / count < 92;
  return { compact, tight, gap: tight ? 2 : compact ? 8 : 12 };
}
