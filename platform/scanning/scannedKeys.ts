/** Slow scanners need some 20 ms a key; nobody types four keys in a row this fast. */
export const MOST_BETWEEN_MS = 50;
const FEWEST_KEYS = 4;

/** Tells the keys of a scanner from those of a person: by their pace, and the Enter behind them. */
export class ScannedKeys {
  #text = '';
  #last = Number.NEGATIVE_INFINITY;

  /** `isFirst`: a burst may begin here. `code`: it has ended, and this is what was scanned. */
  press(key: string, time: number): { isFirst: boolean; code?: string } {
    const isFast = time - this.#last <= MOST_BETWEEN_MS;
    if (key === 'Enter') {
      const text = isFast ? this.#text : '';
      this.#text = '';
      this.#last = Number.NEGATIVE_INFINITY;
      return text.length >= FEWEST_KEYS ? { isFirst: false, code: text } : { isFirst: false };
    }
    // Shift comes with every capital letter.
    if (key.length !== 1) return { isFirst: false };
    this.#last = time;
    this.#text = isFast ? this.#text + key : key;
    return { isFirst: !isFast };
  }
}
