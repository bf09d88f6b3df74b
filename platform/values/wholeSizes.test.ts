/*
 * Checks which spaces in a name become no-break spaces and which stay plain.
 */
import { wholeSizes } from './wholeSizes';

test.each([
  ['Bigas, Sinandomeng 25 kg', 'Bigas, Sinandomeng 25_kg'],
  ['Common Nail, 1 1/2 in', 'Common Nail, 1_1/2_in'],
  ['Coco Lumber, 2 × 3 10 ft', 'Coco Lumber, 2_×_3 10_ft'],
  ['1.25 × Bigas, 2 × 3-in-1 Coffee', '1.25_× Bigas, 2_×_3-in-1 Coffee'],
  ['Alcohol, 70% 500 mL', 'Alcohol, 70% 500_mL'],
  ['7 layers, 2 mixed', '7 layers, 2 mixed'],
])('%s', (name, whole) => {
  // Shown as an underscore, a no-break space can be told from a plain one.
  expect(wholeSizes(name).replaceAll('\u00a0', '_')).toBe(whole);
});
