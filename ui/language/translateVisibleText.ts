import { sayDates } from '@/platform/values/saidDates';
import { filipinoTexts } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { noteUntranslated } from './untranslated';

const counted: Readonly<Record<string, string>> = { unread: 'hindi pa nababasa', selected: 'napili' };

/** Tried on every text that has no phrase: no more of them. `fillText` makes sentences with values. */
const patterns: ReadonlyArray<readonly [form: RegExp, filipino: (...found: string[]) => string]> = [
  [/^Loading (.+?)(…|\.\.\.)$/, (what, ending) => `Kinukuha ang ${what}${ending}`],
  [/^Last checked:\s*(.+)$/, (when) => `Huling check: ${when}`],
  [/^Published\s+(.+)$/, (when) => `Inilabas ${when}`],
  [/^(\d+) (unread|selected|items?)$/, (count, what) => `${count} ${counted[what ?? ''] ?? 'item'}`],
];

/** A text that was said already, with its days and months in the reader's language. */
export const sayDatesIn = (text: string, language: KorvelLanguage): string =>
  language === 'english' ? text : sayDates(text, (name) => filipinoTexts().get(name));

/** The Filipino form of a text, if it has one. */
export function filipinoOf(text: string): string | undefined {
  const whole = filipinoTexts().get(text);
  if (whole !== undefined) return whole;
  for (const [form, filipino] of patterns) {
    const found = form.exec(text);
    if (found) return filipino(...found.slice(1));
  }
  return undefined;
}

/** The text to draw for an English one. Whatever has no Filipino form stays as it was written, but for its dates. */
export function translateVisibleText(text: string, language: KorvelLanguage): string {
  if (language === 'english') return text;
  const whole = filipinoOf(text);
  if (whole !== undefined) return whole;
  const dated = sayDatesIn(text, language);
  if (__DEV__ && dated === text) noteUntranslated(text);
  return dated;
}

/** A sentence as a whole, or facts beside each other, which are said one by one. Those in `typed` somebody has typed: they stay. */
export function translateFacts(
  text: string,
  language: KorvelLanguage,
  typed: readonly string[] = [],
): string {
  if (language === 'english' || typed.includes(text)) return text;
  return (
    filipinoOf(text) ??
    text
      .split(' · ')
      .map((fact) => (typed.includes(fact) ? fact : translateVisibleText(fact, language)))
      .join(' · ')
  );
}
