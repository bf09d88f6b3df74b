import { writeCookie } from '@/apps/public/kit/memory';
import { insertValues, type TextValues } from '@/platform/values/filledText';
import { sayDates } from '@/platform/values/saidDates';

/** Written into the page by its build: the Filipino form of each text that it says. */
declare const FILIPINO: Readonly<Record<string, string>>;

export type Language = 'filipino' | 'english';

// The app's own, so that a shop's page speaks as the app does on this device.
const COOKIE = 'korvel_language';

function firstLanguage(): Language {
  const [, chosen] = new RegExp(`${COOKIE}=(\\w+)`).exec(document.cookie) ?? [];
  if (chosen) return chosen === 'english' ? 'english' : 'filipino';
  return /ph|fil|tl/i.test(navigator.language) ? 'filipino' : 'english';
}

let language = firstLanguage();
let changed = () => {};

export const languageNow = (): Language => language;

export const onLanguage = (listener: () => void): void => {
  changed = listener;
};

export function speak(next: Language): void {
  language = next;
  writeCookie(COOKIE, next);
  changed();
}

/** A text in the reader's language, and the dates in it. */
export function say(text: string, values: TextValues = {}): string {
  if (language === 'english') return insertValues(text, values);
  return sayDates(insertValues(FILIPINO[text] ?? text, values), (name) => FILIPINO[name]);
}
