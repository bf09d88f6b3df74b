import { encode } from 'uqr';

/** A code for phones, drawn as lines: it stays sharp on paper. */
export function qrSvg(value: string, color = '#000'): string {
  const { data, size } = encode(value, { border: 0 });
  const dark = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return `<svg viewBox="0 0 ${size} ${size}" shape-rendering="crispEdges"><path d="${dark.join('')}" fill="${color}"/></svg>`;
}
