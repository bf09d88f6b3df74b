import { type KorvelLanguage, korvelTranslations } from './korvelTranslations';

const english = new Map(Object.entries(korvelTranslations.english));
const filipino = new Map(Object.entries(korvelTranslations.filipino));

/** A key without a text in either language is shown as it is. */
export function translateKey(key: string, language: KorvelLanguage): string {
  const dictionary = language === 'filipino' ? filipino : english;
  return dictionary.get(key) || english.get(key) || key;
}
