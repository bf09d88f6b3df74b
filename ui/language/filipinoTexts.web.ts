import { type FilipinoTexts, withFilledTexts } from './filledTexts';
import { type StoredSentence, toStoredSentences } from './storedSentences';

let texts: FilipinoTexts | undefined;
const none: FilipinoTexts = new Map<string, string>();
let stored: readonly StoredSentence[] = [];
let names: readonly StoredSentence[] = [];
let trail: Readonly<Record<string, string>> = {};

/** Leads from an English text to its Filipino form; empty until the texts are loaded. */
export const filipinoTexts = (): FilipinoTexts => texts ?? none;

/** The sentences that records keep in English, with their Filipino. */
export const storedSentences = (): readonly StoredSentence[] => stored;

/** The names that the app itself has given to lines of records. */
export const storedNames = (): readonly StoredSentence[] => names;

/** The same, as written: what it says in English, and in Filipino. */
export const trailTexts = (): Readonly<Record<string, string>> => trail;

async function load() {
  const { filipinoByEnglish, namePhrases, trailPhrases } = await import('./korvelTranslations');
  trail = trailPhrases;
  names = toStoredSentences(namePhrases);
  stored = [...names, ...toStoredSentences(trailPhrases)];
  texts = withFilledTexts(filipinoByEnglish());
}

/** Fetches the texts for whoever reads Filipino; null when they are here. */
export function loadFilipinoTexts(): Promise<void> | null {
  return texts ? null : load().catch(() => undefined);
}
