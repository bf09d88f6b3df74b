import { countAlike, countNames } from './alikeGoods';

const rice = { name: 'Rice', unit: 'cup', price: 15, qty: 1, lineTotal: 15 };

test('what was tapped one by one is listed as people count it, but for what differs in anything that is read', () => {
  const pearl = { id: 'pearl', name: 'Pearl', priceDelta: 0 };
  const fish = { ...rice, name: 'Fish', unit: 'kg', sellByKg: true, qty: 0.5 };
  const lines = [
    rice,
    fish,
    { ...rice, note: ' ' },
    { ...rice, note: 'half' },
    { ...rice, qty: 2, lineTotal: 30, modifiers: [] },
    { ...rice, modifiers: [pearl] },
    { ...rice, price: 12 },
    // Two pieces that were weighed are two.
    fish,
  ];
  expect(countAlike(lines).map(({ name, qty, lineTotal }) => [name, qty, lineTotal])).toEqual([
    ['Rice', 4, 60],
    ['Fish', 0.5, 15],
    ['Rice', 1, 15],
    ['Rice', 1, 15],
    ['Rice', 1, 15],
    ['Fish', 0.5, 15],
  ]);
  expect(countNames(lines)).toEqual([
    { name: 'Rice', quantity: 7 },
    { name: 'Fish', quantity: 1 },
  ]);
});
