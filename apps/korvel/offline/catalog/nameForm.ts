import { searchForm } from '@/platform/values/searchForm';

/** How facts are compared: "1.5 L" and "1.5l" are one size. */
export const factForm = (text: string | undefined): string => searchForm(text).replaceAll(' ', '');

const LONGEST_NUMBER = 6;

/**
 * How names are kept in order, with "Load 20" before "Load 100": the numbers that begin a word are filled up to one length, with a sign
 * that stands before all digits and that nobody searches for. Each word is found in it as in `searchForm`.
 */
export const nameForm = (...texts: ReadonlyArray<string | undefined>): string =>
  searchForm(...texts).replace(/(?<![^ ])\d+/g, (digits) => digits.padStart(LONGEST_NUMBER, '!'));
