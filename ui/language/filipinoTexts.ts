import { type FilipinoTexts, withFilledTexts } from './filledTexts';
import { filipinoByEnglish, namePhrases, trailPhrases } from './korvelTranslations';
import { type StoredSentence, toStoredSentences } from './storedSentences';

let texts: FilipinoTexts | undefined;
let stored: readonly StoredSentence[] | undefined;
let names: readonly StoredSentence[] | undefined;

/** Leads from an English text to its Filipino form. */
export function filipinoTexts(): FilipinoTexts {
  texts ??= withFilledTexts(filipinoByEnglish());
  return texts;
}

/** The sentences that records keep in English, with their Filipino. */
export function storedSentences(): readonly StoredSentence[] {
  stored ??= [...storedNames(), ...toStoredSentences(trailPhrases)];
  return stored;
}

/** The names that the app itself has given to lines of records. */
export function storedNames(): readonly StoredSentence[] {
  names ??= toStoredSentences(namePhrases);
  return names;
}

/** The same, as written: what it says in English, and in Filipino. */
export const trailTexts = (): Readonly<Record<string, string>> => trailPhrases;

/** An installed app has its texts on the phone: there is nothing to wait for. */
export function loadFilipinoTexts(): Promise<void> | null {
  return null;
}
