/*
 * Works out from the user agent which browser the app runs in and turns that into written steps
 * for installing the page by hand. One function reduces the agent to a hint, the other maps a hint
 * to an ordered list of steps, so a new browser needs a value in the union, a test in the right
 * place and a case of its own. Neither function touches the stored flag, which records a dismissed
 * banner separately.
 */
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { webPage } from '@/platform/page/webPage';
import { fillText } from '@/platform/values/filledText';

/** Kept for this browser once somebody has said no: the banner takes a tenth of a small phone's screen. */
export const installPromptDismissed = createJsonStore<boolean>({
  key: 'korvel.installPromptDismissed.v1',
  defaults: () => false,
  owner: 'installation',
});

export type BrowserHint =
  | 'ios-safari'
  | 'mac-safari'
  | 'android-chrome'
  | 'chrome-desktop'
  | 'edge-desktop'
  | 'samsung-browser'
  | 'unsupported';

export interface InstallStep {
  step: string;
  detail?: string;
}

/** Which browser the app runs in; browsers also name those whose pages they want to be served. */
export function getBrowserHint(): BrowserHint {
  // Lower case lets one spelling match every agent. Without a page the agent is empty, no word is
  // found and the answer is 'unsupported'.
  const agent = webPage?.userAgent.toLowerCase() ?? '';
  const names = (...words: string[]) => words.some((word) => agent.includes(word));
  // Edge on a desktop names both "Chrome/" and "Edg/", so it has to be ruled out before an agent
  // counts as Chrome.
  const isEdge = names('edg/');
  const isChrome = names('chrome/') && !isEdge;
  // This goes first because an iPhone's agent also says "like Mac OS X" and "Safari/", and the
  // next test would take it for a Mac. Other browsers on an iPhone land here too, which is why
  // their steps begin with opening Safari.
  if (names('iphone', 'ipad', 'ipod')) return 'ios-safari';
  if (names('macintosh', 'mac os x') && names('safari/') && !isChrome && !isEdge) return 'mac-safari';
  // Samsung's browser also names Android and Chrome, so behind the next test it would get Chrome's
  // steps.
  if (names('samsungbrowser')) return 'samsung-browser';
  if (names('android') && isChrome) return 'android-chrome';
  if (isEdge) return 'edge-desktop';
  return isChrome ? 'chrome-desktop' : 'unsupported';
}

/** How to install the page by hand, where the browser makes no offer itself. */
export function getFallbackInstructions(hint: BrowserHint, appName = 'Korvel'): InstallStep[] {
  switch (hint) {
    case 'ios-safari':
      return [
        { step: 'Open this page in Safari' },
        {
          step: 'Tap the Share button',
          detail: 'The box with an arrow pointing up at the bottom of the screen',
        },
        { step: 'Scroll down and tap "Add to Home Screen"' },
        { step: 'Tap "Add" to confirm' },
      ];
    case 'mac-safari':
      return [
        { step: 'Open this page in Safari 17 or newer' },
        { step: 'Choose File → Add to Dock' },
        { step: fillText('Confirm the name {name}, then click Add', { name: appName }) },
      ];
    case 'android-chrome':
      return [
        { step: 'Tap the menu icon (⋮) in the top-right corner' },
        { step: 'Tap "Add to Home screen"' },
        { step: 'Tap "Add" to confirm' },
      ];
    case 'chrome-desktop':
      return [
        { step: 'Look for the install icon (⊕) in the browser address bar' },
        { step: 'Click it and select "Install"' },
        { step: fillText('Or use the browser menu → "Install {name}…"', { name: appName }) },
      ];
    case 'edge-desktop':
      return [
        { step: 'Click the three-dot menu (…) in the top-right corner' },
        { step: 'Go to Apps → Install this site as an app' },
        { step: 'Click "Install"' },
      ];
    case 'samsung-browser':
      return [
        { step: 'Tap the menu icon at the bottom of the screen' },
        { step: 'Tap "Add page to"' },
        { step: 'Select "Home screen"' },
      ];
    // Reached for 'unsupported', so a caller gets steps to show for whatever hint it passes.
    default:
      return [
        { step: 'Open this page in Chrome or Edge for the best installation experience' },
        { step: "Look for the install option in your browser's menu" },
      ];
  }
}
