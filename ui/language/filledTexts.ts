import { followFilledTexts, insertValues, type TextValues } from '@/platform/values/filledText';
import { sayDates } from '@/platform/values/saidDates';

/** Sentences with values join the phrases as they are made, so that drawing one costs a single look as well. */
export function withFilledTexts(phrases: ReadonlyMap<string, string>): ReadonlyMap<string, string> {
  const texts = new Map(phrases);
  const sayValues = (values: TextValues): TextValues =>
    Object.fromEntries(
      Object.entries(values).map(([name, value]) => [
        name,
        typeof value === 'string' ? sayDates(value, (word) => phrases.get(word)) : value,
      ]),
    );
  followFilledTexts(({ text, template, values, sentences }, forgotten) => {
    if (forgotten !== undefined && !phrases.has(forgotten)) texts.delete(forgotten);
    const filipino = sentences
      ? sentences.map((sentence) => texts.get(sentence) ?? sentence).join(' ')
      : phrases.get(template);
    if (filipino && !phrases.has(text)) texts.set(text, insertValues(filipino, sayValues(values)));
  });
  return texts;
}
