/** Small letters and digits that tell two things of the same millisecond apart; no secret. */
export const randomLetters = (count: number): string =>
  Array.from({ length: count }, () => Math.floor(Math.random() * 36).toString(36)).join('');
