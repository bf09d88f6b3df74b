import { encodeCode128Auto } from './code128';

const ODD = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ');
const RIGHT = ODD.map((modules) => modules.replace(/./g, (module) => (module === '0' ? '1' : '0')));
const EVEN = RIGHT.map((modules) => [...modules].reverse().join(''));
/** The first digit has no bars: it shows in which of the left ones are even. */
const PARITIES = 'LLLLLL LLGLGG LLGGLG LLGGGL LGLLGG LGGLLG LGGGLL LGLGLG LGLGGL LGGLGL'.split(' ');
const QUIET = '0'.repeat(11);

export function isValidEan13(text: string): boolean {
  if (!/^\d{13}$/.test(text)) return false;
  const sum = Array.from(text, Number).reduce(
    (total, digit, index) => total + digit * (index % 2 === 0 ? 1 : 3),
    0,
  );
  return sum % 10 === 0;
}

/** The code as light ("0") and dark ("1") modules, quiet zones included. */
function encodeEan13(text: string): string {
  if (!isValidEan13(text)) throw new Error('EAN-13 requires 13 digits with a valid check digit.');
  const [first = 0, ...digits] = Array.from(text, Number);
  const left = Array.from(PARITIES[first] ?? '', (parity, index) => {
    const patterns = parity === 'L' ? ODD : EVEN;
    return patterns[digits[index] ?? 0];
  });
  const right = digits.slice(6).map((digit) => RIGHT[digit]);
  return `${QUIET}101${left.join('')}01010${right.join('')}101${QUIET}`;
}

export const encodeProductBarcode = (text: string): string =>
  isValidEan13(text) ? encodeEan13(text) : encodeCode128Auto(text);

/** The dark modules as a path, each a unit wide. */
export const barPath = (modules: string, height: number): string =>
  Array.from(
    modules.matchAll(/1+/g),
    ({ index, 0: bar }) => `M${index} 0h${bar.length}v${height}h-${bar.length}z`,
  ).join('');
