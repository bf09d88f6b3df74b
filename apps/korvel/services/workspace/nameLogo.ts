/** Ways to draw the shop's name as its logo. */
export const NAME_LOGO_STYLES = [
  { key: 'name-black', label: 'White Name on Black' },
  { key: 'name-plain', label: 'Bold Black Name' },
] as const;

export type NameLogoStyle = (typeof NAME_LOGO_STYLES)[number];

const WIDTH = 384;
const HEIGHT = 144;
const ESCAPED: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

/** Breaks a name into at most three lines, the last of which takes all that is left. */
function linesOf(name: string): string[] {
  if (name.length <= 22) return [name];
  const lines: string[] = [];
  for (const word of name.split(' ')) {
    const last = lines.at(-1);
    if (last !== undefined && last.length + 1 + word.length <= 24) lines.splice(-1, 1, `${last} ${word}`);
    else lines.push(word);
  }
  return lines.length > 3 ? [...lines.slice(0, 2), lines.slice(2).join(' ')] : lines;
}

function sizeOf(lines: readonly string[]): number {
  const longest = Math.max(...lines.map(({ length }) => length));
  if (lines.length === 3) return longest > 24 ? 25 : 29;
  if (lines.length === 2) return longest > 20 ? 32 : 38;
  return longest > 20 ? 40 : longest > 14 ? 48 : 58;
}

/** The name as a picture. A receipt printer knows it by its mark, and prints letters in its place. */
export function buildLogoSvg({ key }: Pick<NameLogoStyle, 'key'>, businessName: string): string {
  const isPlain = key === 'name-plain';
  const lines = linesOf(businessName.replace(/\s+/g, ' ').trim() || 'Korvel');
  const [pitch, first] = [lines.length === 3 ? 36 : 46, [90, 50, 38][lines.length - 1] ?? 90];
  const ink = isPlain ? '#000000' : '#FFFFFF';
  const look = `text-anchor="middle" font-family="Arial Black,Arial,Helvetica,sans-serif" font-weight="900" font-size="${sizeOf(lines)}" fill="${ink}" stroke="${ink}" stroke-width="0.55" paint-order="stroke"`;
  const texts = lines.map((line, place) => {
    const squeezed = line.length > 26 ? ' textLength="344" lengthAdjust="spacingAndGlyphs"' : '';
    const said = line.replace(/[&<>"']/g, (sign) => ESCAPED[sign] ?? sign);
    return `<text x="192" y="${first + place * pitch}" ${look}${squeezed}>${said}</text>`;
  });
  const svg = [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">`,
    `<metadata id="korvel-generated-name-logo" data-style="${isPlain ? 'plain' : 'reverse'}"></metadata>`,
    isPlain ? '' : `<rect width="${WIDTH}" height="${HEIGHT}" fill="#000000"/>`,
    ...texts,
    '</svg>',
  ].join('');
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}

/** A drawn name follows the shop's; a picture of its own stays. */
export function logoAfterRenaming(logoUrl: string | undefined, before: string, after: string) {
  const drawn = NAME_LOGO_STYLES.find((style) => buildLogoSvg(style, before) === logoUrl);
  return drawn && buildLogoSvg(drawn, after);
}
