import { withFilledTexts } from './filledTexts';

let texts: ReadonlyMap<string, string> = new Map();

/** From an English text to its Filipino form; empty until the texts are loaded. */
export const filipinoTexts = (): ReadonlyMap<string, string> => texts;

async function load() {
  const { filipinoByEnglish } = await import('./korvelTranslations');
  texts = withFilledTexts(filipinoByEnglish());
}

/** Fetches the texts for whoever reads Filipino; null when they are here. */
export function loadFilipinoTexts(): Promise<void> | null {
  return texts.size > 0 ? null : load().catch(() => undefined);
}
