/** A sentence with values in it, kept with its parts so that it can be said in another language. */
export interface FilledText {
  text: string;
  /** The English sentence with a place for each value: "{business} will be closed." */
  template: string;
  values: TextValues;
  /** Sentences that stand together, each with a form of its own. */
  sentences?: readonly string[];
  /** The Filipino of a text that came with its own: such a text is in no phrase file, and made only once. */
  filipino?: string;
}

export type TextValues = Readonly<Record<string, string | number>>;

/** More than anybody scrolls past while a heading stays where it is. */
const mostKept = 10_000;
/** The text that was made or drawn last stands at the end. */
const kept = new Map<string, FilledText>();

export function insertValues(template: string, values: TextValues): string {
  return template.replace(/\{(\w+)\}/g, (place, name) => String(values[name] ?? place));
}

/**
 * The English sentence with its values. A sentence made here is drawn in the reader's language like any
 * other, wherever it comes from: the phrase files translate its template.
 */
export const fillText = (template: string, values: TextValues): string =>
  keep({ text: insertValues(template, values), template, values });

export function keep(filled: FilledText): string {
  const { text } = filled;
  kept.delete(text);
  kept.set(text, filled);
  if (kept.size > mostKept) {
    const [[oldest, parts] = ['']] = kept;
    kept.delete(oldest);
    if (parts?.filipino) kept.set(oldest, parts);
  }
  return text;
}

/** What a text was made of. Asking for it keeps it: it is about to be drawn. */
export function filledTextOf(text: string): FilledText | undefined {
  const filled = kept.get(text);
  if (filled) keep(filled);
  return filled;
}

/** The parts of a text that `fillText` has made: with them it can be said again once others took its place. */
export function partsOfText(text: string): [template: string, values: TextValues] | undefined {
  const filled = kept.get(text);
  return filled && !filled.sentences && !filled.filipino ? [filled.template, filled.values] : undefined;
}

/** Facts beside each other: each is drawn in the reader's language by itself. */
export const joined = (...parts: ReadonlyArray<string | undefined | false>): string =>
  parts.filter(Boolean).join(' · ');

/** Several sentences as one text. What is missing or was said already is left out. */
export function joinSentences(given: ReadonlyArray<string | undefined>): string {
  const sentences = [...new Set(given.flatMap((sentence) => (sentence ? [sentence] : [])))];
  const text = sentences.join(' ');
  return sentences.length > 1 ? keep({ text, template: text, values: {}, sentences }) : text;
}
