/** A sentence with values in it, kept with its parts so that it can be said in another language. */
export interface FilledText {
  text: string;
  /** The English sentence with a place for each value: "{business} will be closed." */
  template: string;
  values: TextValues;
  /** Sentences that stand together, each with a form of its own. */
  sentences?: readonly string[];
}

export type TextValues = Readonly<Record<string, string | number>>;

/** `forgotten` is the text that had to make room. */
type Follower = (filled: FilledText, forgotten?: string) => void;

const mostKept = 500;
const kept = new Map<string, FilledText>();
let follower: Follower | undefined;

export function insertValues(template: string, values: TextValues): string {
  return template.replace(/\{(\w+)\}/g, (place, name) => String(values[name] ?? place));
}

/**
 * The English sentence with its values. A sentence made here is drawn in the reader's language like any
 * other, wherever it comes from: the phrase files translate its template.
 */
export const fillText = (template: string, values: TextValues): string =>
  keep({ text: insertValues(template, values), template, values });

function keep(filled: FilledText): string {
  const { text } = filled;
  if (!kept.has(text)) {
    kept.set(text, filled);
    const [oldest] = kept.size > mostKept ? kept.keys() : [];
    if (oldest !== undefined) kept.delete(oldest);
    follower?.(filled, oldest);
  }
  return text;
}

/** The parts of a text that `fillText` has made: with them it can be said again once others took its place. */
export function partsOfText(text: string): [template: string, values: TextValues] | undefined {
  const filled = kept.get(text);
  return filled && !filled.sentences ? [filled.template, filled.values] : undefined;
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

/** Tells the one follower of every sentence, from those that are kept on. */
export function followFilledTexts(next: Follower): void {
  follower = next;
  for (const filled of kept.values()) next(filled);
}
