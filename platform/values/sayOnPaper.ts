import { insertValues, type TextValues } from './filledText';
import { sayDates } from './saidDates';

type Say = (english: string) => string;

let translate: Say = (english) => english;
let translateKept: Say = translate;

/**
 * A text that leaves the app, on paper or in a message, in the language that the app is read in. Texts on a screen are
 * translated as they are drawn.
 */
export const sayOnPaper = (english: string, values: TextValues = {}): string =>
  sayDates(insertValues(translate(english), values), translate);

/** The same where records have kept sentences of the app, with a value in them: each costs a search. */
export const sayKeptOnPaper: Say = (english) => translateKept(english);

/** Called by the room that knows the language. */
export function translatePapersBy(next: Say, kept: Say): void {
  translate = next;
  translateKept = kept;
}
