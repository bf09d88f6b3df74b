import { filledTextOf, insertValues, type TextValues } from '@/platform/values/filledText';
import { withNames } from '@/platform/values/inBoth';
import { sayDates } from '@/platform/values/saidDates';

/** Leads from an English text to its Filipino form. */
export interface FilipinoTexts {
  get(english: string): string | undefined;
}

/** The phrases, the sentences that were made of one and its values, and the texts that came with their Filipino. */
export function withFilledTexts(phrases: ReadonlyMap<string, string>): FilipinoTexts {
  const sayValues = (values: TextValues): TextValues =>
    Object.fromEntries(
      Object.entries(values).map(([name, value]) => [
        name,
        typeof value === 'string' ? sayDates(value, (word) => phrases.get(word)) : value,
      ]),
    );
  function get(text: string): string | undefined {
    const phrase = phrases.get(text);
    if (phrase !== undefined) return phrase;
    const filled = filledTextOf(text);
    if (!filled) return undefined;
    if (filled.filipino) return withNames(filled.filipino, (name) => get(name) ?? name);
    if (filled.sentences) {
      return filled.sentences.map((sentence) => get(sentence) ?? sentence).join(' ');
    }
    const filipino = phrases.get(filled.template);
    return filipino && insertValues(filipino, sayValues(filled.values));
  }
  return { get };
}
