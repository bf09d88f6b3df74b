import { insertValues, type TextValues } from './filledText';
import { sayDates } from './saidDates';

type Say = (english: string) => string;

let translate: Say = (english) => english;
let translateKept: Say = translate;
let translateName: Say = translate;

/**
 * A text that leaves the app, on paper or in a message, in the language that the app is read in. Texts on a screen are
 * translated as they are drawn.
 */
export const sayOnPaper = (english: string, values: TextValues = {}): string =>
  sayDates(insertValues(translate(english), values), translate);

/** The same where records have kept sentences of the app, with a value in them: each costs a search. */
export const sayKeptOnPaper: Say = (english) => translateKept(english);

/**
 * What a line of a sale or of a drawer is called or noted with, on paper and on screens: as somebody typed it, and what the app has
 * written ("Deposit paid · ORD-7") in the reader's language.
 */
export const sayName: Say = (name) => translateName(name);

/** Called by the room that knows the language. */
export function translatePapersBy(next: Say, kept: Say, ofNames: Say = (name) => name): void {
  translate = next;
  translateKept = kept;
  translateName = ofNames;
}
