import { joinBytes } from './bytes';

/** One dot of paper: true is black. Asked for within the picture only. */
export type Dots = (x: number, y: number) => boolean;

const BAND = 24;
const LINE_SPACING_OF_A_BAND = [0x1b, 0x33, BAND];
const DEFAULT_LINE_SPACING = [0x1b, 0x32];

/** The picture as bands of 24 dots, the one form of pictures that every receipt printer understands. */
export function bitImage(width: number, height: number, isBlack: Dots): Uint8Array {
  const parts: Array<Uint8Array | readonly number[]> = [LINE_SPACING_OF_A_BAND];
  for (let top = 0; top < height; top += BAND) {
    const band = new Uint8Array(width * 3);
    for (let row = 0; row < Math.min(BAND, height - top); row += 1) {
      for (let x = 0; x < width; x += 1) {
        if (isBlack(x, top + row))
          band[x * 3 + (row >> 3)] = (band[x * 3 + (row >> 3)] ?? 0) | (0x80 >> (row & 7));
      }
    }
    parts.push([0x1b, 0x2a, 33, width & 255, width >> 8], band, [0x0a]);
  }
  parts.push(DEFAULT_LINE_SPACING);
  return joinBytes(parts);
}
