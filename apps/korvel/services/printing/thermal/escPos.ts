import { encode } from 'uqr';
import { asPrinterLetters, printerByte } from '@/platform/paper/printerLetters';
import { bitImage, type Dots } from './bitImage';
import { joinBytes } from './bytes';

// Thermal text is turned into what receipt printers understand. A tag changes the letters up to its closing tag; where
// a line stands is said by its spaces. <BARCODE:text> and <QRCODE:size:text> draw a code.

export interface LetterStyle {
  /** Both 1 for letters of the usual size. */
  width: number;
  height: number;
  isBold: boolean;
  isUnderlined: boolean;
  isReversed: boolean;
}

const tall = { height: 2 };
const large = { width: 2, height: 2 };

/** Letters that are twice as wide take two columns. */
const styles = {
  M: tall,
  CM: tall,
  SL: tall,
  D: large,
  CD: large,
  B: large,
  CB: large,
  SXL: large,
  SXXL: { width: 3, height: 3 },
  EM: { isBold: true },
  U: { isUnderlined: true },
  RV: { isReversed: true },
  // Printers have no slanted letters, and lines are placed by spaces.
  I: {},
  C: {},
  L: {},
  R: {},
} satisfies Record<string, Partial<LetterStyle>>;

export type StyleTag = keyof typeof styles;

/** Answers the style between these tags, the larger size where two meet. */
export function letterStyle(open: readonly string[]): LetterStyle {
  const all = open.map((tag): Partial<LetterStyle> => styles[tag as StyleTag] ?? {});
  return {
    width: Math.max(1, ...all.map(({ width = 1 }) => width)),
    height: Math.max(1, ...all.map(({ height = 1 }) => height)),
    isBold: all.some((style) => style.isBold),
    isUnderlined: all.some((style) => style.isUnderlined),
    isReversed: all.some((style) => style.isReversed),
  };
}

/** The commands that lead from one style to the next. */
function styleCommands(from: LetterStyle, to: LetterStyle): number[] {
  const isResized = from.width !== to.width || from.height !== to.height;
  return [
    ...(isResized ? [0x1d, 0x21, ((to.width - 1) << 4) | (to.height - 1)] : []),
    ...(from.isBold === to.isBold ? [] : [0x1b, 0x45, Number(to.isBold)]),
    ...(from.isUnderlined === to.isUnderlined ? [] : [0x1b, 0x2d, Number(to.isUnderlined)]),
    ...(from.isReversed === to.isReversed ? [] : [0x1d, 0x42, Number(to.isReversed)]),
  ];
}

const tags = new RegExp(
  `<BARCODE:([^>]+)>|<QRCODE:(?:(\\d+):(?=[^>]))?([^>]+)>|<(/?)(${Object.keys(styles).join('|')})>`,
  'g',
);

const CENTRED = [0x1b, 0x61, 1];
const LEFT = [0x1b, 0x61, 0];
const LINE_FEED = 0x0a;
const CUT = [0x1b, 0x69];
/** Printers made for Chinese shops read two bytes as one sign until they are told otherwise. */
const CODE_PAGE_437 = [0x1c, 0x2e, 0x1b, 0x74, 0];

function barcode(text: string): readonly number[] {
  const data = text
    .toUpperCase()
    .replace(/[^0-9A-Z .$/+%-]/g, '')
    .slice(0, 80);
  if (!data) return [];
  const [letterBelow, height, moduleWidth] = [
    [0x1d, 0x48, 2],
    [0x1d, 0x68, 64],
    [0x1d, 0x77, data.length > 24 ? 1 : 2],
  ];
  const code39 = [0x1d, 0x6b, 69, data.length, ...Array.from(data, printerByte)];
  return [...CENTRED, ...letterBelow, ...height, ...moduleWidth, ...code39, LINE_FEED, ...LEFT];
}

export const centredPicture = (width: number, height: number, isBlack: Dots): Uint8Array =>
  joinBytes([CENTRED, bitImage(width, height, isBlack), [LINE_FEED], LEFT]);

/** The light border without which a scanner does not find the code. */
const QUIET_MODULES = 4;

function qrCode(size: string | undefined, text: string): Uint8Array | readonly number[] {
  const data = text.trim().slice(0, 700);
  if (!data) return [];
  const { data: modules, size: count } = encode(data, { ecc: 'Q', border: 0 });
  const wanted = Math.min(520, Math.max(120, size ? Number(size) * 2.6 : 320));
  const span = count + 2 * QUIET_MODULES;
  const scale = Math.min(8, Math.max(2, Math.floor(wanted / span)));
  const moduleAt = (dot: number) => Math.floor(dot / scale) - QUIET_MODULES;
  const width = span * scale;
  return centredPicture(width, width, (x, y) => modules[moduleAt(y)]?.[moduleAt(x)] ?? false);
}

export interface EscPosOptions {
  cut?: boolean;
  /** Pushes the last line past the edge where the paper is torn. */
  tailingLine?: boolean;
}

export type ThermalPart =
  | { kind: 'text'; text: string; style: LetterStyle }
  | { kind: 'barcode'; text: string }
  | { kind: 'qr'; text: string; size?: string };

/** The text between its tags, with what holds there, and its codes. */
export function thermalParts(text: string): ThermalPart[] {
  const parts: ThermalPart[] = [];
  const open: string[] = [];
  let place = 0;
  const addText = (end: number) => {
    if (end > place) parts.push({ kind: 'text', text: text.slice(place, end), style: letterStyle(open) });
  };
  for (const match of text.matchAll(tags)) {
    const [tag, barcodeText, size, qrText, slash, name] = match;
    addText(match.index);
    place = match.index + tag.length;
    if (barcodeText) parts.push({ kind: 'barcode', text: barcodeText });
    else if (qrText) parts.push({ kind: 'qr', text: qrText, size });
    else if (name && !slash) open.push(name);
    else if (name && open.includes(name)) open.splice(open.lastIndexOf(name), 1);
  }
  addText(text.length);
  return parts;
}

export function encodeEscPosText(text: string, { cut, tailingLine }: EscPosOptions = {}): Uint8Array {
  const parts: Array<Uint8Array | readonly number[]> = [];
  const plain = letterStyle([]);
  let style = plain;
  let hasCodePage = false;

  function turnTo(next: LetterStyle) {
    parts.push(styleCommands(style, next));
    style = next;
  }

  for (const part of thermalParts(text)) {
    if (part.kind === 'barcode') parts.push(barcode(part.text));
    else if (part.kind === 'qr') parts.push(qrCode(part.size, part.text));
    else {
      turnTo(part.style);
      const letters = asPrinterLetters(part.text);
      if (!hasCodePage && /[^\0-\x7f]/.test(letters)) {
        parts.push(CODE_PAGE_437);
        hasCodePage = true;
      }
      parts.push(Array.from(letters, printerByte));
    }
  }
  turnTo(plain);
  if (tailingLine) parts.push(Array(5).fill(LINE_FEED));
  if (cut) parts.push(CUT);
  return joinBytes(parts);
}
