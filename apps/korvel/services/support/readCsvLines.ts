import Papa from 'papaparse';
import { UserActionError } from './userFacingErrors';

/** What is said of a file that has too much or too little. */
interface CsvLimits {
  characters: number;
  lines: number;
  tooLarge: string;
  tooMany: string;
  empty: string;
}

/** The lines of a file that somebody has filled in, its headings first. */
export function readCsvLines(text: string, most: CsvLimits): string[][] {
  if (text.length > most.characters) throw new UserActionError(most.tooLarge);
  const { data, errors } = Papa.parse<string[]>(text.replace(/^\uFEFF/, ''), {
    delimiter: ',',
    skipEmptyLines: 'greedy',
  });
  if (errors.some(({ code }) => code === 'MissingQuotes')) {
    throw new UserActionError('The CSV has an unclosed quoted value.');
  }
  if (data.length < 2) throw new UserActionError(most.empty);
  if (data.length > most.lines + 1) throw new UserActionError(most.tooMany);
  return data;
}
