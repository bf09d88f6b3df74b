/*
 * Decodes a printer's byte stream into lines of text, pictures, cuts and drawer openings, and
 * renders them as a character grid or as SVG. Both renderings start from the same decoded lines,
 * so they agree on wrapping and style. Decoding is one pass with a shared read position: each
 * command takes exactly its own parameter bytes, or whatever follows would be misread.
 */
import { letterOfByte } from '@/platform/paper/printerLetters';

// Reads the bytes that went to a receipt printer as the printer would, and shows what stands on the paper.

interface Letter {
  letter: string;
  column: number;
  width: number;
  height: number;
  isBold: boolean;
  isUnderlined: boolean;
  isReversed: boolean;
}

type Line =
  | {
      kind: 'text';
      letters: Letter[];
      /** The text went past the edge of the paper, and goes on here. */
      isOverflow: boolean;
    }
  | { kind: 'picture'; width: number; bands: Uint8Array[]; isCentred: boolean }
  | { kind: 'cut' }
  | { kind: 'drawer' };

const DOTS_OF_A_LETTER = 12;
const DOTS_OF_A_LINE = 30;

function linesOf(bytes: Uint8Array, columns: number): Line[] {
  const lines: Line[] = [];
  const style = { width: 1, height: 1, isBold: false, isUnderlined: false, isReversed: false };
  let letters: Letter[] = [];
  let column = 0;
  let isOverflow = false;
  let isCentred = false;
  let place = 0;
  // Past the end this gives 0 and still moves on, so a command that is cut short ends the loop.
  const next = () => bytes[place++] ?? 0;

  function endLine(goesOn: boolean) {
    lines.push({ kind: 'text', letters, isOverflow });
    [letters, column, isOverflow] = [[], 0, goesOn];
  }

  function print(letter: string) {
    // A wide letter moves to the next line whole: at column 31 of 32, a width of 2 makes 33 and
    // wraps.
    if (column + style.width > columns) endLine(true);
    // Copies the style, so that later commands leave letters already printed as they are.
    letters.push({ letter, column, ...style });
    column += style.width;
  }

  function printBand() {
    if (next() !== 33) throw new Error('The printer draws pictures in bands of 24 dots.');
    // Low byte first: 128 and 1 make 128 + 256 = 384 dots. Each dot column takes three bytes, so
    // that band is 1152 bytes long.
    const width = next() | (next() << 8);
    const band = bytes.slice(place, place + width * 3);
    place += band.length;
    const last = lines.at(-1);
    // The line feed that ends a band is part of the picture.
    next();
    // Bands of equal width that follow each other directly form one picture, which keeps the
    // alignment of its first band.
    if (last?.kind === 'picture' && last.width === width) last.bands.push(band);
    else lines.push({ kind: 'picture', width, bands: [band], isCentred });
  }

  const commands: Readonly<Record<string, () => void>> = {
    '\x1b@': () => undefined,
    '\x1ba': () => {
      isCentred = next() === 1;
    },
    '\x1bE': () => {
      style.isBold = next() === 1;
    },
    '\x1b-': () => {
      style.isUnderlined = next() === 1;
    },
    '\x1b3': next,
    '\x1b2': () => undefined,
    '\x1bt': next,
    '\x1b*': printBand,
    '\x1bi': () => lines.push({ kind: 'cut' }),
    '\x1bp': () => {
      place += 3;
      lines.push({ kind: 'drawer' });
      // The line feed behind it moves no paper worth mentioning.
      if (bytes[place] === 0x0a) place += 1;
    },
    '\x10\x14': () => {
      place += 3;
      lines.push({ kind: 'drawer' });
    },
    '\x1c.': () => undefined,
    '\x1d!': () => {
      const size = next();
      // The upper four bits hold the width less one, the lower four the height less one: 0x11 is
      // double in both, 0x01 only in height.
      [style.width, style.height] = [(size >> 4) + 1, (size & 15) + 1];
    },
    '\x1dB': () => {
      style.isReversed = next() === 1;
    },
    '\x1dH': next,
    '\x1dh': next,
    '\x1dw': next,
    '\x1dk': () => {
      next();
      const length = next();
      // A barcode is shown as its data in brackets. The length byte decides where it ends, so the
      // data may hold any byte value.
      const data = Array.from(bytes.slice(place, place + length), letterOfByte).join('');
      place += length;
      for (const letter of `[${data}]`) print(letter);
    },
    '\x1dV': () => {
      next();
      lines.push({ kind: 'cut' });
    },
  };

  while (place < bytes.length) {
    const byte = next();
    if (byte === 0x0a) endLine(false);
    else if (byte >= 0x20) print(letterOfByte(byte));
    else {
      // Two bytes name a command, and its entry in the table reads the parameters behind them.
      const name = String.fromCharCode(byte, next());
      const command = commands[name];
      // How many parameters an unknown command has is not known either, so reading cannot go on
      // behind it.
      if (!command) throw new Error(`The printer does not know the command ${JSON.stringify(name)}.`);
      command();
    }
  }
  // Text without a closing line feed still counts as a line.
  if (letters.length > 0) endLine(false);
  return lines;
}

/**
 * The 1 gives an empty line the usual height; the maximum of nothing would be minus infinity.
 */
const sizeOf = (letters: readonly Letter[]) => Math.max(1, ...letters.map(({ height }) => height));

/**
 * The paper as a grid of its columns, between its edges. In front of a line stands its height, if its letters are larger
 * than usual, or "#" for white on black; behind the edge "↵", where the text ran over it.
 */
export function readPaper(bytes: Uint8Array, columns: number): string {
  const rows = linesOf(bytes, columns).map((line) => {
    if (line.kind === 'cut') return ` +${'- '.repeat(columns / 2)}+`;
    if (line.kind === 'drawer') return ' (the drawer opens)';
    const cells = Array<string>(columns).fill(' ');
    if (line.kind === 'picture') {
      const text = `[${line.width} x ${line.bands.length * 24}]`;
      // "[384 x 48]" has 10 characters, so on 32 columns it starts at (32 - 10) / 2 = 11.
      const start = line.isCentred ? Math.floor((columns - text.length) / 2) : 0;
      cells.splice(start, text.length, ...text);
      // 32 columns are 384 dots wide; a wider picture gets the mark for being cut off.
      return ` |${cells.join('')}|${line.width > columns * DOTS_OF_A_LETTER ? '✂' : ''}`;
    }
    // A letter of double width fills only its first cell, and the one behind it stays blank.
    for (const { letter, column } of line.letters) cells[column] = letter;
    const size = sizeOf(line.letters);
    const isReversed = line.letters.some((letter) => letter.isReversed);
    return `${isReversed ? '#' : size > 1 ? size : ' '}|${cells.join('')}|${line.isOverflow ? '↵' : ''}`;
  });
  return rows.join('\n');
}

const escapeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** The same paper as a drawing. */
export function drawPaper(bytes: Uint8Array, columns: number): string {
  const width = columns * DOTS_OF_A_LETTER;
  const parts: string[] = [];
  // The upper edge of whatever is drawn next; each kind of line moves it down by its own height.
  let top = 20;
  for (const line of linesOf(bytes, columns)) {
    if (line.kind === 'cut') {
      parts.push(`<path d="M-20 ${top}h${width + 40}" stroke="#999" stroke-dasharray="8"/>`);
      top += 10;
    } else if (line.kind === 'picture') {
      const left = line.isCentred ? Math.floor((width - line.width) / 2) : 0;
      const runs: string[] = [];
      for (const [index, band] of line.bands.entries()) {
        for (let x = 0; x < line.width; x += 1) {
          for (let row = 0; row < 24; row += 1) {
            // The highest bit is the top dot. Row 10 lies in the column's second byte (10 >> 3 =
            // 1), and shifting by 10 & 7 = 2 brings its bit to the test.
            if (((band[x * 3 + (row >> 3)] ?? 0) << (row & 7)) & 0x80) {
              runs.push(`M${left + x} ${top + index * 24 + row}h1v1h-1z`);
            }
          }
        }
      }
      parts.push(`<path d="${runs.join('')}" shape-rendering="crispEdges"/>`);
      top += line.bands.length * 24;
    } else if (line.kind === 'text') {
      const size = sizeOf(line.letters);
      // Letters of different heights stand on one common bottom edge, set by the tallest.
      const bottom = top + size * 24;
      for (const letter of line.letters) {
        const left = letter.column * DOTS_OF_A_LETTER;
        const box = [letter.width * DOTS_OF_A_LETTER, letter.height * 24];
        const fill = letter.isReversed ? '#fff' : '#111';
        if (letter.isReversed) {
          parts.push(
            `<rect x="${left}" y="${bottom - (box[1] ?? 0)}" width="${box[0]}" height="${box[1]}"/>`,
          );
        }
        if (letter.isUnderlined) parts.push(`<path d="M${left} ${bottom}h${box[0]}" stroke="#111"/>`);
        parts.push(
          `<text transform="translate(${left} ${bottom - 5 * letter.height}) scale(${letter.width} ${letter.height})" fill="${fill}"${letter.isBold ? ' font-weight="bold"' : ''}>${escapeText(letter.letter)}</text>`,
        );
      }
      // Leaves 6 dots below the letters: a plain line takes 30 in all, one of double height 54.
      top = bottom + DOTS_OF_A_LINE - 24;
    }
  }
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-20 0 ${width + 40} ${top + 20}" width="${width + 40}" height="${top + 20}" font-family="DejaVu Sans Mono, monospace" font-size="20"><rect x="-20" width="100%" height="100%" fill="#fff"/>${parts.join('')}</svg>`;
}
