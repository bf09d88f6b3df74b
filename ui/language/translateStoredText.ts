import { filipinoTexts, storedNames, storedSentences, trailTexts } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { sayStoredSentence } from './storedSentences';
import { filipinoOf, sayDatesIn } from './translateVisibleText';

const say = (text: string): string | undefined =>
  filipinoTexts().get(text) ?? sayStoredSentence(text, storedSentences(), (word) => say(word) ?? word);

/**
 * Texts that records keep: written in English, long ago or on another device, with a name or a number in them. Facts
 * beside each other are said one by one; whatever somebody typed stays.
 */
export function translateStoredText(
  text: string,
  language: KorvelLanguage,
  /** The facts that somebody typed: an expense called "Sales" is no word of ours. */
  typed: readonly string[] = [],
): string {
  if (language === 'english') return text;
  const sayFact = (fact: string) => (typed.includes(fact) ? undefined : say(fact));
  const said =
    sayFact(text) ??
    text
      .split(' · ')
      .map((part) => sayFact(part) ?? part)
      .join(' · ');
  return sayDatesIn(said, language);
}

/** The name of a line: as somebody typed it, or in the reader's language where the app has made it. */
export const translateStoredName = (name: string, language: KorvelLanguage): string =>
  (language === 'english' ? undefined : sayStoredSentence(name, storedNames(), (word) => word)) ?? name;

/** On paper both stand: what the app says now, and what records have kept. */
export function translatePaperText(text: string, language: KorvelLanguage): string {
  return language === 'english' ? text : (filipinoOf(text) ?? translateStoredText(text, language));
}

/** How records say what somebody searches in their language: of a sentence with values, the longest piece between them. */
export function storedWordsOf(search: string, language: KorvelLanguage): string[] {
  const wanted = search.trim().toLowerCase();
  // Two letters stand in nearly everything.
  if (language === 'english' || wanted.length < 3) return [];
  return Object.entries(trailTexts())
    .filter(([, filipino]) => filipino.toLowerCase().includes(wanted))
    .flatMap(([english]) => {
      const pieces = english.split(/\{\w+\}/).map((piece) => piece.trim());
      const longest = pieces.sort((a, b) => b.length - a.length)[0] ?? '';
      return longest.length < 3 ? [] : [longest];
    });
}
