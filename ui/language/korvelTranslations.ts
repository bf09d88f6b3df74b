import { keyedTexts } from './keyedTexts';

export { namePhrases } from './phrases/keptNames';
export { trailPhrases } from './phrases/trail';

export type KorvelLanguage = 'english' | 'filipino';

type Dictionary = Readonly<Record<string, string>>;

const keyed = Object.entries(keyedTexts);

/** Whatever the files of this folder export. A text has one form, whichever of them it stands in. */
const found = require.context('./phrases', false, /\.ts$/);

export const korvelTranslations: { english: Dictionary; filipino: Dictionary; phrases: Dictionary } = {
  english: Object.fromEntries(keyed.map(([key, [english]]) => [key, english])),
  filipino: Object.fromEntries(keyed.map(([key, [, filipino]]) => [key, filipino])),
  phrases: Object.assign({}, ...found.keys().flatMap((file) => Object.values(found(file) as object))),
};

/** Leads from every English text that has one to its Filipino form. */
export function filipinoByEnglish(): ReadonlyMap<string, string> {
  const { english, filipino, phrases } = korvelTranslations;
  const map = new Map<string, string>();
  for (const [key, text] of Object.entries(english)) {
    const translated = filipino[key];
    if (translated && translated !== text) map.set(text, translated);
  }
  for (const [text, translated] of Object.entries(phrases)) map.set(text, translated);
  return map;
}
