import { getUnitRule, type UnitConversion, validateUnitConversion, weightedAverageCost } from './unitRules';

const conversion = (fromUnit: string, toUnit: string, rest: Partial<UnitConversion> = {}) =>
  validateUnitConversion({ fromUnit, toUnit, multiplier: 1, ...rest });
const byDensity = { densityConversion: true, itemId: 'honey' };

test('knows units by their everyday names', () => {
  expect(getUnitRule(' KG ')).toMatchObject({ canonicalUnit: 'g', multiplier: 1000 });
  expect(getUnitRule('lbs')).toBeUndefined();
});

test.each([
  ['kg', 'g', {}, { dimensionalType: 'weight', precision: 3 }],
  ['kg', 'ml', byDensity, { dimensionalType: 'volume', precision: 3 }],
  ['sack', 'g', { precision: 0 }, { dimensionalType: 'weight', precision: 0 }],
])('converts %s to %s', (from, to, rest, expected) => {
  expect(conversion(from, to, rest)).toEqual(expected);
});

test.each([
  ['kg', 'ml', {}, 'Invalid weight-to-volume conversion.'],
  ['pcs', 'g', byDensity, 'Invalid count-to-weight conversion.'],
  ['kg', 'ml', { dimensionalType: 'volume' }, 'Cannot convert kg (weight) to ml (volume).'],
  ['kg', 'g', { multiplier: 0 }, 'multiplier must be greater than zero'],
  ['kg', 'g', { precision: 2.5 }, 'between 0 and 6 decimal places'],
] as const)('refuses %s to %s', (from, to, rest, message) => {
  expect(() => conversion(from, to, rest)).toThrow(message);
});

test('averages the cost of the stock, of which a shortage is no part', () => {
  const goods = { receivedQuantity: 10, receivedUnitCost: 20 };
  expect(weightedAverageCost({ currentQuantity: 20, currentAverageCost: 5, ...goods })).toEqual({
    quantityOnHand: 30,
    averageUnitCost: 10,
    inventoryValue: 300,
  });
  expect(weightedAverageCost({ currentQuantity: -5, currentAverageCost: 15, ...goods })).toEqual({
    quantityOnHand: 10,
    averageUnitCost: 20,
    inventoryValue: 200,
  });
  expect(() =>
    weightedAverageCost({
      currentQuantity: 1,
      currentAverageCost: 1,
      receivedQuantity: 0,
      receivedUnitCost: 1,
    }),
  ).toThrow('invalid');
});
