/*
 * Checks when a form fills the screen and how high its floating card becomes.
 */
import { floatingCardHeight, showsFullScreen } from './formModalSizing';

test.each([
  [459, false, true],
  [460, false, false],
  [320, true, false],
])('a window %i wide, always floating %s: full screen %s', (width, alwaysFloating, fullScreen) => {
  expect(showsFullScreen(width, alwaysFloating)).toBe(fullScreen);
});

const noInsets = { top: 0, bottom: 0 };

test.each([
  ['a phone with a status bar', 560, 800, 800, { top: 24, bottom: 0 }, 560],
  ['a wish beyond the window', 900, 800, 800, { top: 24, bottom: 0 }, 752],
  ['a low window', 560, 300, 300, noInsets, 264],
  ['a window lower than the least card', 560, 200, 200, noInsets, 220],
  ['the keyboard up', 560, 420, 800, noInsets, 384],
])('%s', (_, preferredHeight, windowHeight, tallestHeight, insets, height) => {
  // The margins are at least 12 above and below, plus the spacing: 800 - (24 + 12 + 12) leaves
  // 752. Least heights win over a low window, hence 220 at 200.
  expect(floatingCardHeight({ preferredHeight, windowHeight, tallestHeight, insets })).toBe(height);
});
