import { withFilledTexts } from './filledTexts';
import { filipinoByEnglish } from './korvelTranslations';

let texts: ReadonlyMap<string, string> | undefined;

/** From an English text to its Filipino form. */
export function filipinoTexts(): ReadonlyMap<string, string> {
  texts ??= withFilledTexts(filipinoByEnglish());
  return texts;
}

/** An installed app has its texts on the phone: there is nothing to wait for. */
export function loadFilipinoTexts(): Promise<void> | null {
  return null;
}
