/** The widths of bars and spaces, in turn, for each value; the last is the stop. */
const WIDTHS =
  `212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231
113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321
232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121
211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124
121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241
114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
114131 311141 411131 211412 211214 211232 2331112`.split(/\s/);

const START_B = 104;
const START_C = 105;
const STOP = 106;
const QUIET = '0'.repeat(10);

const modulesOf = (value: number): string =>
  Array.from(WIDTHS[value] ?? '', (width, index) => (index % 2 === 0 ? '1' : '0').repeat(Number(width))).join(
    '',
  );

function encode(start: number, values: readonly number[]): string {
  const check = values.reduce((sum, value, index) => sum + value * (index + 1), start) % 103;
  return QUIET + [start, ...values, check, STOP].map(modulesOf).join('') + QUIET;
}

/** The text as light ("0") and dark ("1") modules, with the quiet zones that a scanner needs. */
export function encodeCode128B(text: string): string {
  if (!/^[ -~]+$/.test(text)) {
    throw new Error('Code 128 supports standard letters, numbers, spaces, and punctuation only.');
  }
  return encode(
    START_B,
    Array.from(text, (char) => char.charCodeAt(0) - 32),
  );
}

/** Two digits take the room of one letter. */
export function encodeCode128C(digits: string): string {
  if (!/^(\d\d)+$/.test(digits)) throw new Error('Code 128C requires an even number of digits.');
  return encode(START_C, digits.match(/../g)?.map(Number) ?? []);
}

export const encodeCode128Auto = (text: string): string =>
  /^(\d\d)+$/.test(text) ? encodeCode128C(text) : encodeCode128B(text);
