import { getUnitRule, type UnitConversion, validateUnitConversion } from './unitRules';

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
  // An egg weighs 50 g.
  ['pcs', 'g', { itemId: 'egg' }, { dimensionalType: 'weight', precision: 3 }],
  ['sack', 'g', { precision: 0 }, { dimensionalType: 'weight', precision: 0 }],
])('converts %s to %s', (from, to, rest, expected) => {
  expect(conversion(from, to, rest)).toEqual(expected);
});

test.each([
  ['kg', 'ml', {}, 'Invalid weight-to-volume conversion.'],
  ['pcs', 'g', {}, 'Invalid count-to-weight conversion.'],
  ['kg', 'ml', { itemId: 'honey' }, 'Invalid weight-to-volume conversion.'],
  ['m', 'g', byDensity, 'Invalid length-to-weight conversion.'],
  ['kg', 'ml', { dimensionalType: 'volume' }, 'Cannot convert kg (weight) to ml (volume).'],
  ['kg', 'g', { multiplier: 0 }, 'multiplier must be greater than zero'],
  ['kg', 'g', { precision: 2.5 }, 'between 0 and 6 decimal places'],
] as const)('refuses %s to %s', (from, to, rest, message) => {
  expect(() => conversion(from, to, rest)).toThrow(message);
});
