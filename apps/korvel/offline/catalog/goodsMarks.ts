import type { CatalogProduct, CatalogVariant } from './types';

// Lists of goods are narrowed by these marks, beside their text. They are bits of one short number: read off
// the records themselves, with their pictures, the same question takes seconds among 20,000 products.

export const GOODS_MARKS = {
  noCost: 1,
  noPrice: 2,
  noBarcode: 4,
  unitIsWeight: 8,
  unitIsLength: 16,
  tracksMeters: 32,
  /** Set for a size that leaves this to its product. */
  saysNothingOfMeters: 64,
  soldBySize: 128,
} as const;

const M = GOODS_MARKS;
const WEIGHTS = new Set('kg kgs kilogram kilograms g gram grams lb lbs pound pounds'.split(' '));
const LENGTHS = new Set('m lm meter meters metre metres ft feet foot'.split(' '));

export function marksOfGoods(goods: CatalogProduct | CatalogVariant): number {
  const unit = goods.unit?.trim().toLowerCase() ?? '';
  return (
    ((goods.costPrice ?? 0) > 0 ? 0 : M.noCost) |
    (goods.sellingPrice > 0 ? 0 : M.noPrice) |
    (goods.barcode?.trim() ? 0 : M.noBarcode) |
    (WEIGHTS.has(unit) ? M.unitIsWeight : 0) |
    (LENGTHS.has(unit) ? M.unitIsLength : 0) |
    (goods.tracksMeters ? M.tracksMeters : 0) |
    (goods.tracksMeters === undefined ? M.saysNothingOfMeters : 0) |
    ('soldBySize' in goods && goods.soldBySize ? M.soldBySize : 0)
  );
}

/** A size has the unit of its product `p`, its cost where it has none, and whatever it leaves open. */
export const MARKS_OF_SIZE = `(v.marks & ${M.noPrice | M.noBarcode}) | (v.marks & p.marks & ${M.noCost})
  | (p.marks & ${M.unitIsWeight | M.unitIsLength})
  | (CASE WHEN v.marks & ${M.saysNothingOfMeters} THEN p.marks ELSE v.marks END & ${M.tracksMeters})`;

const IS_LENGTH = `marks & ${M.unitIsLength | M.tracksMeters}`;

export const SOLD_BY = {
  length: `${IS_LENGTH} <> 0`,
  weight: `marks & ${M.unitIsWeight} <> 0 AND ${IS_LENGTH} = 0`,
  quantity: `marks & ${M.unitIsWeight} = 0 AND ${IS_LENGTH} = 0`,
} as const;
