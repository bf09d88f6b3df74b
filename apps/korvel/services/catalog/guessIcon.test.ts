/*
 * Checks which clue wins when a name offers several: the last known word before "in", a pair of
 * words before its parts, and the unit when no word is known.
 */
import { guessIcon } from './guessIcon';

test.each([
  ['Banana Ketchup 320 g', 'bottle', 'bottle'],
  ['Sardines in Tomato Sauce', 'can', 'can'],
  ['Liver Spread', 'can', 'can'],
  ['TAPSILOG', 'plate', 'meal'],
  ['Birthday Candle', 'pcs', 'cake'],
  ['Candle', 'pcs', 'bulb'],
  ['Pan de Sal', 'pcs', 'bread'],
  ['Gupit ng Bata', undefined, 'scissors'],
  ['Nail Polish', undefined, 'bottle'],
  ['Café Latte', 'cup', 'coffee'],
  ['Flat Latex, White', 'can', 'paint'],
  ['Anik-anik', 'pcs', undefined],
  [undefined, undefined, undefined],
])('%s by the %s is drawn as %s', (name, unit, icon) => expect(guessIcon(name, unit)).toBe(icon));
