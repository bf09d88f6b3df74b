import { unitFactsOf, unitsIn } from './units';

const facts = unitFactsOf(
  {
    unit: 'pcs',
    purchasePackName: 'Box',
    purchasePackQuantity: 12,
    wholesaleTiers: [{ minQuantity: 1, unitPrice: 1, unitLabel: 'tray', baseUnitQuantity: 30 }],
    metersPerUnit: 3,
  },
  [{ fromUnit: 'pc', toUnit: 'g', multiplier: 50 }],
  [
    { fromUnit: 'tray', toUnit: 'pc', multiplier: 24 },
    { fromUnit: 'cup', toUnit: 'ml', multiplier: 240 },
    { fromUnit: 'ml', toUnit: 'g', multiplier: 0.92 },
  ],
);

test.each([
  [' KG ', 'Grams', 1000],
  ['piece', 'pcs', 1],
  ['box', 'pcs', 12],
  ['tray', 'pcs', 30],
  ['kg', 'pcs', 20],
  ['ft', 'pcs', 0.1016],
  ['g', 'l', 1 / 920],
  ['cup', 'l', 0.24],
  ['sack', 'pcs', undefined],
  ['kg', '', undefined],
])('one %s in %s', (from, to, expected) => {
  const found = unitsIn(from, to, facts);
  expect(found && Number(found.toFixed(9))).toBe(expected && Number(expected.toFixed(9)));
});
