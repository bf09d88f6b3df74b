/** Ways to print the shop's name above a receipt. */
export const RECEIPT_NAME_STYLES = [
  { key: 'bold', label: 'Bold Name' },
  { key: 'box', label: 'Box' },
  { key: 'stars', label: 'Stars' },
  { key: 'dashes', label: 'Dashes' },
  { key: 'equals', label: 'Equals' },
] as const;

export type ReceiptNameStyle = (typeof RECEIPT_NAME_STYLES)[number]['key'];

/** Earlier versions kept the name itself there: they printed it plainly. */
export const nameStyleOf = (stored: string | undefined): ReceiptNameStyle =>
  RECEIPT_NAME_STYLES.find(({ key }) => key === stored)?.key ?? 'bold';

const SIDES = { box: ['| ', ' |'], stars: ['** ', ' **'] } as const;
const LINES = { dashes: '-', equals: '=', stars: '*' } as const;

/** How many letters a style adds to each line of the name. */
export const sidesOf = (style: ReceiptNameStyle): number =>
  style === 'box' || style === 'stars' ? SIDES[style].join('').length : 0;

/** The name's lines in their frame, none of them longer than `most`. */
export function framedName(lines: readonly string[], style: ReceiptNameStyle, most: number): string[] {
  if (style === 'bold' || lines.length === 0) return [...lines];
  const longest = Math.max(...lines.map(({ length }) => length));
  const inMiddle = (line: string) =>
    line.padStart(line.length + Math.floor((longest - line.length) / 2)).padEnd(longest);
  const sides = style === 'box' || style === 'stars' ? SIDES[style] : undefined;
  const rows = sides ? lines.map((line) => sides[0] + inMiddle(line) + sides[1]) : [...lines];
  const edge =
    style === 'box'
      ? `+${'-'.repeat(longest + 2)}+`
      : LINES[style].repeat(Math.min(most, longest + (sidesOf(style) || 4)));
  return [edge, ...rows, edge];
}
