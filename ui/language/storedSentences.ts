import { insertValues } from '@/platform/values/filledText';

/** Finds the values of a sentence in the text that it became. */
export interface StoredSentence {
  form: RegExp;
  filipino: string;
}

const places = /\{(\w+)\}/g;

/** These values stand among other facts, which "·" parts: they end where their fact does. */
const OF_ONE_FACT = ['word', 'before', 'after', 'amount'];
const FORMS: Readonly<Record<string, string>> = {
  count: '[-+]?[\\d.,]+',
  // "Logo: not on the receipt" is about no date.
  date: '[^·]*\\d[^·]*',
};
const formOf = (name: string) => FORMS[name] ?? (OF_ONE_FACT.includes(name) ? '[^·]+' : '.+');

export const toStoredSentences = (phrases: Readonly<Record<string, string>>): StoredSentence[] =>
  Object.entries(phrases).map(([english, filipino]) => {
    const plain = english.replace(/[.*+?^$()|[\]\\]/g, '\\$&');
    const form = plain.replace(places, (_, name) => `(?<${name}>${formOf(name)})`);
    return { form: new RegExp(`^${form}$`), filipino };
  });

export function sayStoredSentence(
  text: string,
  sentences: readonly StoredSentence[],
  say: (word: string) => string,
): string | undefined {
  for (const { form, filipino } of sentences) {
    const found = form.exec(text);
    if (!found) continue;
    const { groups: values = {} } = found;
    return insertValues(filipino, values.word ? { ...values, word: say(values.word) } : values);
  }
  return undefined;
}
