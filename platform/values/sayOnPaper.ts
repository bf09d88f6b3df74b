import { insertValues, type TextValues } from './filledText';

let translate = (english: string): string => english;

/**
 * A text that leaves the app, on paper or in a message, in the language that the app is read in. Texts on a screen are
 * translated as they are drawn.
 */
export const sayOnPaper = (english: string, values: TextValues = {}): string =>
  insertValues(translate(english), values);

/** Called by the room that knows the language. */
export function translatePapersBy(next: typeof translate): void {
  translate = next;
}
