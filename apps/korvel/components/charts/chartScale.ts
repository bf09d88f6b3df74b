/** Round numbers from zero to at least the largest value: what the lines of a chart stand for. */
export function linesUpTo(most: number, count = 3): number[] {
  if (!(most > 0)) return [0];
  const rough = most / count;
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = ([1, 2, 2.5, 5, 10].find((factor) => factor * power >= rough - 1e-9) ?? 10) * power;
  return Array.from({ length: Math.ceil(most / step - 1e-9) + 1 }, (_, index) => index * step);
}

const short = (value: number) => String(Math.round(value * 10) / 10);

/** "₱12k", "₱1.5M": beside a line there is no room for more. */
export function shortPeso(amount: number): string {
  if (amount >= 1_000_000) return `₱${short(amount / 1_000_000)}M`;
  return amount >= 1000 ? `₱${short(amount / 1000)}k` : `₱${short(amount)}`;
}

/** Which of so many names have room below their bars: evenly, and always the last one. */
export function namesWithRoom(count: number, width: number, roomOfOne: number): ReadonlySet<number> {
  const every = Math.max(1, Math.ceil((count * roomOfOne) / Math.max(1, width)));
  const shown = new Set<number>();
  for (let index = count - 1; index >= 0; index -= every) shown.add(index);
  return shown;
}
