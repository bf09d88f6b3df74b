const channel = (hex: string, at: number) => Number.parseInt(hex.slice(at, at + 2), 16);

/** "#RRGGBB" towards another colour: 0 keeps it, 1 gives the other. */
export function mixColors(from: string, to: string, share: number): string {
  const mixed = [1, 3, 5].map((at) => {
    const value = Math.round(channel(from, at) * (1 - share) + channel(to, at) * share);
    return value.toString(16).padStart(2, '0');
  });
  return `#${mixed.join('')}`;
}

/** The accent as ink: dark enough to read on white. */
export const inkOf = (accent: string) => mixColors(accent, '#06231F', 0.38);
