import { goodsText } from './soldText';

test('a strip is not counted among the tablets that were sold with it', () => {
  const tablets = { name: 'Paracetamol', unit: 'pc', baseUnitQuantity: 1 };
  const strip = { ...tablets, unit: 'strip', baseUnitQuantity: 10 };
  expect(
    goodsText([
      { ...tablets, qty: 2 },
      { ...strip, qty: 1 },
      { ...tablets, qty: 3 },
    ]),
  ).toBe('5 × Paracetamol, Paracetamol (strip)');
});
