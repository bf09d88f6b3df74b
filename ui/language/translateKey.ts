import { keyedTexts } from './keyedTexts';
import type { KorvelLanguage } from './korvelTranslations';

/** A key without a text in either language is shown as it is. */
export function translateKey(key: string, language: KorvelLanguage): string {
  const [english, filipino] = (Object.hasOwn(keyedTexts, key) && keyedTexts[key]) || [];
  return (language === 'filipino' && filipino) || english || key;
}
