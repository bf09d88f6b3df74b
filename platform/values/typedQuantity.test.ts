import { kilosOfGrams, kilosOfPesos, readMeasure, readQuantity } from './typedQuantity';

test.each([
  ['1,000', 1000, 1],
  ['1,250.5', 1250.5, undefined],
  ['1,5', 1.5, 1.5],
  ['0,125', 0.125, 0.125],
  ['-2', undefined, undefined],
  ['', undefined, undefined],
])('%j are %s pieces, or %s meters', (text, pieces, meters) =>
  expect([readQuantity(text), readMeasure(text)]).toEqual([pieces, meters]),
);

test.each([
  ['500', 0.5],
  ['1,5', 0.0015],
  ['0.04', undefined],
  ['0.05', 0.0001],
  ['', undefined],
  ['kilo', undefined],
])('%s grams', (text, kilos) => expect(kilosOfGrams(text)).toBe(kilos));

test.each([
  ['100', 120, 0.8333],
  ['1,000', 100, 10],
  ['50', 0, undefined],
  ['-5', 100, undefined],
])('₱%s at ₱%s a kilo', (text, price, kilos) => expect(kilosOfPesos(text, price)).toBe(kilos));
