import type { SoldGoods } from '@/apps/korvel/offline/pos/records';
import { writeQuantity } from './typedQuantity';

export type MeasureKind = 'weight' | 'length' | 'quantity';

const WEIGHT_UNITS = [
  'kg',
  'kgs',
  'kilogram',
  'kilograms',
  'g',
  'gram',
  'grams',
  'lb',
  'lbs',
  'pound',
  'pounds',
];
const LENGTH_UNITS = ['m', 'lm', 'meter', 'meters', 'metre', 'metres', 'ft', 'feet', 'foot'];

/** What the quantity of a line counts. */
export function measureKindOf({ sellByKg, roofing, tracksMeters, unit = '' }: SoldGoods): MeasureKind {
  const word = unit.trim().toLowerCase();
  if (sellByKg || WEIGHT_UNITS.includes(word)) return 'weight';
  return roofing || tracksMeters || LENGTH_UNITS.includes(word) ? 'length' : 'quantity';
}

/** For a receipt: 3 of a bag says enough, 2.75 of a wire doesn't. */
export function soldQuantity(item: SoldGoods): string {
  const quantity = writeQuantity(item.qty);
  return item.unit && !item.roofing && measureKindOf(item) !== 'quantity'
    ? `${quantity} ${item.unit}`
    : quantity;
}
