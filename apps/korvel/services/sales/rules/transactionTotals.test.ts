import {
  assertTransactionTotals,
  lineTotalOf,
  type StatedTotals,
  subtotalOf,
} from '@/apps/korvel/offline/sales/transactionTotals';

const totals = (subtotal: number, change: Partial<StatedTotals> = {}): StatedTotals => ({
  items: [{ price: subtotal, qty: 1 }],
  subtotal,
  discountTotal: 0,
  taxTotal: 0,
  total: subtotal,
  ...change,
});

test.each<[string, StatedTotals, string | null]>([
  ['half a centavo that goes up', totals(100.01, { items: [{ price: 33.335, qty: 3 }] }), null],
  [
    'a subtotal that the lines do not give',
    totals(99.99, { items: [{ price: 33.335, qty: 3 }] }),
    'subtotal mismatch: expected 100.01, received 99.99.',
  ],
  ['tax inside the prices', totals(112, { taxTotal: 12, taxInclusive: true }), null],
  [
    'tax left out of the total',
    totals(112, { taxTotal: 12 }),
    'total mismatch: expected 124.00, received 112.00.',
  ],
  ['tax on top', totals(112, { taxTotal: 12, total: 124 }), null],
  ['tax added twice', totals(112, { taxTotal: 12, total: 124, taxInclusive: true }), 'expected 112.00'],
])('checks a sale with %s', (_, stated, message) => {
  if (message) expect(() => assertTransactionTotals(stated)).toThrow(message);
  else expect(assertTransactionTotals(stated)).toBe(true);
});

test.each([
  [285.53, 1.5, 428.3],
  [9.5, 0.95, 9.03],
  [52.5, 0.25, 13.13],
  [33.33, 3, 99.99],
  [-9.5, 0.95, -9.02],
])('%p × %p come to %p, as the cloud and a calculator have it', (price, qty, total) => {
  expect(lineTotalOf({ price, qty })).toBe(total);
});

test('accepts what the printed lines add up to, however many of them were rounded', () => {
  const items = Array.from({ length: 60 }, () => ({ price: 49.95, qty: 0.125 }));
  expect(subtotalOf(items)).toBe(374.4);
  expect(assertTransactionTotals({ ...totals(374.4), items })).toBe(true);
});
