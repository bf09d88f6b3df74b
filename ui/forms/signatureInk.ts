const START = 'data:image/svg+xml,';
const ROOM = 4;

/** The drawn lines of a signature; none in a picture of another kind. */
export const inkOf = (address: string): string =>
  address.startsWith(START) ? (/ d="([^"]*)"/.exec(decodeURIComponent(address))?.[1] ?? '') : '';

/** Answers the area that the ink covers, with room for the pen. */
export function boundsOf(ink: string): { left: number; top: number; width: number; height: number } {
  const points = [...ink.matchAll(/[ML](-?\d+) (-?\d+)/g)].map(([, x, y]) => [Number(x), Number(y)] as const);
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
  const [left, top] = [Math.min(...xs) - ROOM, Math.min(...ys) - ROOM];
  return { left, top, width: Math.max(...xs) - left + ROOM, height: Math.max(...ys) - top + ROOM };
}

/** Cut to its ink, so that papers show a small signature as large as a wide one. Absolute points, and dots of one unit. */
export function signatureAddress(ink: string): string {
  const { left, top, width, height } = boundsOf(ink);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${left} ${top} ${width} ${height}"><path fill="none" stroke="#111" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round" d="${ink}"/></svg>`;
  return START + encodeURIComponent(svg);
}
