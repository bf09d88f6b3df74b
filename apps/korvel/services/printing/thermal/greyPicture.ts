import { unzlibSync } from 'fflate';
import { joinBytes } from './bytes';

export interface GreyPicture {
  width: number;
  height: number;
  /** A byte a dot, on white paper: 0 is black. */
  dots: Uint8Array;
}

/** How many values stand for a dot, by the PNG's kind of colour. */
const VALUES: Readonly<Record<number, number>> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };

/**
 * Answers the value from which the file's difference was taken: it stands there instead of the value itself.
 */
function guess(filter: number, left: number, above: number, corner: number): number {
  if (filter === 1) return left;
  if (filter === 2) return above;
  if (filter === 3) return (left + above) >> 1;
  if (filter !== 4) return 0;
  const straight = left + above - corner;
  const [toLeft, toAbove, toCorner] = [left, above, corner].map((value) => Math.abs(straight - value)) as [
    number,
    number,
    number,
  ];
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

/** Reads the PNG files that phones and browsers write. */
export function greyPictureOf(png: Uint8Array): GreyPicture {
  const view = new DataView(png.buffer, png.byteOffset, png.byteLength);
  const packed: Uint8Array[] = [];
  let [width, height, depth, kind, woven] = [0, 0, 0, 0, 0];
  let palette = new Uint8Array();
  let seeThrough = new Uint8Array();
  for (let place = 8; place + 8 <= png.length; ) {
    const length = view.getUint32(place);
    const name = String.fromCharCode(...png.subarray(place + 4, place + 8));
    const content = png.slice(place + 8, place + 8 + length);
    place += length + 12;
    if (name === 'IHDR') {
      [width, height] = [view.getUint32(16), view.getUint32(20)];
      [depth = 0, kind = 0, , , woven = 0] = content.subarray(8);
    } else if (name === 'PLTE') palette = content;
    else if (name === 'tRNS') seeThrough = content;
    else if (name === 'IDAT') packed.push(content);
  }
  const values = VALUES[kind];
  if (!values || woven || (depth !== 8 && depth !== 16)) throw new Error('This picture cannot be printed.');

  const rows = unzlibSync(joinBytes(packed));
  const step = (values * depth) / 8;
  const rowLength = width * step;
  const dots = new Uint8Array(width * height);
  let before = new Uint8Array(rowLength);
  for (let y = 0; y < height; y += 1) {
    const start = y * (rowLength + 1);
    const filter = rows[start] ?? 0;
    const row = rows.slice(start + 1, start + 1 + rowLength);
    for (let at = 0; at < rowLength; at += 1) {
      const left = row[at - step] ?? 0;
      const corner = at >= step ? (before[at - step] ?? 0) : 0;
      row[at] = (row[at] ?? 0) + guess(filter, left, before[at] ?? 0, corner);
    }
    for (let x = 0; x < width; x += 1) {
      const value = (index: number) => row[x * step + (index * depth) / 8] ?? 0;
      const isPalette = kind === 3;
      const colour = (index: number) => (isPalette ? (palette[value(0) * 3 + index] ?? 0) : value(index));
      const grey =
        kind === 0 || kind === 4 ? value(0) : 0.3 * colour(0) + 0.59 * colour(1) + 0.11 * colour(2);
      const opaque = isPalette ? (seeThrough[value(0)] ?? 255) : kind > 3 ? value(values - 1) : 255;
      dots[y * width + x] = 255 - ((255 - grey) * opaque) / 255;
    }
    before = row;
  }
  return { width, height, dots };
}

/** Black and white only: what a dot is too dark or too light is left to the dots after it. */
export function asBlackDots({ width, height, dots }: GreyPicture): (x: number, y: number) => boolean {
  const left = Float32Array.from(dots);
  const pass = (x: number, y: number, share: number) => {
    if (x >= 0 && x < width && y < height) left[y * width + x] = (left[y * width + x] ?? 0) + share;
  };
  const black = new Uint8Array(width * height);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const grey = left[y * width + x] ?? 255;
      const isBlack = grey < 128;
      black[y * width + x] = Number(isBlack);
      const rest = (grey - (isBlack ? 0 : 255)) / 16;
      pass(x + 1, y, rest * 7);
      pass(x - 1, y + 1, rest * 3);
      pass(x, y + 1, rest * 5);
      pass(x + 1, y + 1, rest);
    }
  }
  return (x, y) => black[y * width + x] === 1;
}
