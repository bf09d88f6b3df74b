import { spacing } from '@/ui/tokens';

const narrowestFloatingWindow = 460;

export function showsFullScreen(windowWidth: number, alwaysFloating: boolean): boolean {
  return !alwaysFloating && windowWidth < narrowestFloatingWindow;
}

/**
 * The card asks for its preferred height in the window as it was before the keyboard came up, and is
 * capped by the window as it is.
 */
export function floatingCardHeight(options: {
  preferredHeight: number;
  windowHeight: number;
  tallestHeight: number;
  insets: { top: number; bottom: number };
}): number {
  const { preferredHeight, windowHeight, tallestHeight, insets } = options;
  const margins = Math.max(insets.top, 12) + Math.max(insets.bottom, 12) + spacing.md;
  const requested = Math.min(preferredHeight, Math.max(280, tallestHeight - margins));
  return Math.min(requested, Math.max(220, windowHeight - margins));
}
