import { asPrinterLetters } from '@/platform/paper/printerLetters';

// Receipt printers set their letters in columns of one width: 32 on 58 mm paper, 48 on 80 mm.

export const columnsOf = (width: string | undefined): 32 | 48 => (width === '80mm' ? 48 : 32);

export const thermalDivider = (columns: number): string => '-'.repeat(columns);

/**
 * Cleans whatever people have typed: a tag or a command in a note would be carried out by the printer, and
 * could open the drawer.
 */
export const sanitizeThermalText = (value: unknown): string =>
  asPrinterLetters(
    String(value ?? '')
      .replace(/\r\n?/g, '\n')
      // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not reach the printer.
      .replace(/[<>\0-\x08\x0b-\x1f\x7f]/g, ' '),
  );

export function wrapThermalText(text: unknown, columns: number): string[] {
  const width = Math.max(1, Math.floor(columns));
  const pieces = new RegExp(`.{1,${width}}`, 'g');
  return sanitizeThermalText(text)
    .split('\n')
    .flatMap((paragraph) => {
      const lines = [''];
      for (const word of paragraph.match(/\S+/g) ?? []) {
        for (const piece of word.match(pieces) ?? []) {
          const line = lines.at(-1) ?? '';
          if (!line) lines[lines.length - 1] = piece;
          else if (line.length + 1 + piece.length <= width) lines[lines.length - 1] = `${line} ${piece}`;
          else lines.push(piece);
        }
      }
      return lines;
    });
}

/** The spaces in front of a text that is so wide. */
export const centringSpaces = (width: number, columns: number): string =>
  ' '.repeat(Math.max(0, Math.floor((columns - width) / 2)));

export const centerThermalText = (text: unknown, columns: number): string[] =>
  wrapThermalText(text, columns).map((line) => centringSpaces(line.length, columns) + line);

/** The same in letters of double size, of which half as many fit. */
export const largeThermalText = (text: unknown, columns: number): string[] =>
  wrapThermalText(text, columns / 2).map(
    (line) => `${centringSpaces(2 * line.length, columns)}<CB>${line}</CB>`,
  );

/** A text and, flush with the last column, what belongs to it: an amount, as a rule. */
export function thermalColumns(left: unknown, right: unknown, columns: number): string[] {
  const value = sanitizeThermalText(right).replace(/\s+/g, ' ').trim();
  const rightWidth = Math.min(Math.max(8, value.length), Math.floor(columns / 2));
  const lefts = wrapThermalText(left, Math.max(1, columns - rightWidth - 1));
  const rights = wrapThermalText(value, rightWidth);
  return Array.from({ length: Math.max(lefts.length, rights.length) }, (_, index) => {
    const [before = '', after = ''] = [lefts[index], rights[index]];
    return before + ' '.repeat(Math.max(1, columns - before.length - after.length)) + after;
  });
}
