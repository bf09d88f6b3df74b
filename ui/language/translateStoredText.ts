import { filipinoTexts, storedSentences } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { sayStoredSentence } from './storedSentences';

const say = (text: string): string | undefined =>
  filipinoTexts().get(text) ?? sayStoredSentence(text, storedSentences(), (word) => say(word) ?? word);

/**
 * Texts that records keep: written in English, long ago or on another device, with a name or a number in them. Facts
 * beside each other are said one by one; whatever somebody typed stays.
 */
export function translateStoredText(text: string, language: KorvelLanguage): string {
  if (language === 'english') return text;
  return (
    say(text) ??
    text
      .split(' · ')
      .map((part) => say(part) ?? part)
      .join(' · ')
  );
}
