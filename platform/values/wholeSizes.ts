const UNITS = 'kg|g|mg|mcg|lbs?|L|l|mL|ml|oz|m|cm|mm|in|inch|ft|yd|min|pcs?|hp|W|V';
const AFTER_NUMBER = new RegExp(`(\\d) (?=(?:${UNITS})(?![\\w/])|[×x] |\\d+/\\d)`, 'g');
const AFTER_TIMES = /(\u00a0[×x]) (?=\d)/g;

/**
 * The name of goods with "5 kg", "2 × 3" and "1 1/2 in" kept whole where it takes two lines, and how many there are with its "×":
 * broken, they leave a number that means nothing.
 */
export const wholeSizes = (name: string): string =>
  name.replace(AFTER_NUMBER, '$1\u00a0').replace(AFTER_TIMES, '$1\u00a0');
