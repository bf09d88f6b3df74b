/** The contrast that a text needs to be read without effort, as the ratio of the two brightnesses. */
export const READABLE = 4.5;

const channels = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

/** The brightness as an eye weighs it: 0 is black, 1 white. */
function brightness(color: string): number {
  const [red = 0, green = 0, blue = 0] = channels(color).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

export function contrast(a: string, b: string): number {
  const [darker = 0, lighter = 0] = [brightness(a), brightness(b)].sort((x, y) => x - y);
  return (lighter + 0.05) / (darker + 0.05);
}

function mixed(color: string, other: number, share: number): string {
  const parts = channels(color).map((channel) => Math.round(channel + (other - channel) * share));
  return `#${parts.map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}

/** The colour itself where it can be read on this ground, else the nearest darker or lighter one that can. */
export function readableInk(color: string, ground: string): string {
  // Black and white are equally far from a ground of this brightness.
  const target = brightness(ground) > 0.179 ? 0 : 255;
  const steps = Array.from({ length: 21 }, (_, step) => mixed(color, target, step / 20));
  return steps.find((ink) => contrast(ink, ground) >= READABLE) ?? mixed(color, target, 1);
}
