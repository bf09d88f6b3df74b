import { filipinoTexts } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { noteUntranslated } from './untranslated';

const patterns: ReadonlyArray<readonly [form: RegExp, filipino: (...found: string[]) => string]> = [
  [/^Loading (.+?)(…|\.\.\.)$/, (what, ending) => `Kinukuha ang ${what}${ending}`],
  [/^Last checked:\s*(.+)$/, (when) => `Huling check: ${when}`],
  [/^Published\s+(.+)$/, (when) => `Inilabas ${when}`],
  [
    /^(Only one owner device can be active at a time\.) It is now open on (.+)\. (You are signed in as the owner, .+)$/,
    (_limit, device) =>
      `Isang owner device lang ang puwedeng active. Bukas na ito ngayon sa ${device}. Naka-login ka bilang may-ari, kaya puwede mo nang ibalik dito ang owner access.`,
  ],
  [/^(\d+) unread$/, (count) => `${count} hindi pa nababasa`],
  [/^(\d+) selected$/, (count) => `${count} napili`],
  [/^(\d+) items?$/, (count) => `${count} item`],
];

/** The text to draw for an English one. Whatever has no Filipino form stays as it was written. */
export function translateVisibleText(text: string, language: KorvelLanguage): string {
  if (language === 'english') return text;
  const whole = filipinoTexts().get(text);
  if (whole !== undefined) return whole;
  for (const [form, filipino] of patterns) {
    const found = form.exec(text);
    if (found) return filipino(...found.slice(1));
  }
  if (__DEV__) noteUntranslated(text);
  return text;
}
