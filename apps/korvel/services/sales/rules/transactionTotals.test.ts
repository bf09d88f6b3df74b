import {
  assertTransactionTotals,
  type StatedTotals,
  subtotalOf,
} from '@/apps/korvel/offline/sales/transactionTotals';
import { calculateTransaction } from './transactionCalculation';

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

test('accepts what the printed lines add up to, however many of them were rounded', () => {
  const items = Array.from({ length: 60 }, () => ({ price: 49.95, qty: 0.125 }));
  expect(subtotalOf(items)).toBe(374.4);
  expect(assertTransactionTotals({ ...totals(374.4), items })).toBe(true);
});

describe('the calculation for callers without a cart', () => {
  const line = { id: 'a', baseUnitPrice: 100, quantity: 1 };

  test.each([
    ['a discount above the amount', { lines: [line], orderDiscount: 150 }, { orderDiscount: 100, total: 0 }],
    [
      'tax inside the prices',
      { lines: [{ ...line, baseUnitPrice: 112, taxRate: 12 }], taxInclusive: true },
      { tax: 12, total: 112 },
    ],
    ['tax on top', { lines: [{ ...line, taxRate: 12 }] }, { tax: 12, total: 112 }],
    [
      'a total rounded down to the coin',
      { lines: [{ ...line, baseUnitPrice: 101.37 }], cashRoundingIncrement: 0.25 },
      { total: 101.25, roundingAdjustment: -0.12 },
    ],
    [
      'everything at once',
      {
        lines: [
          { ...line, modifierUnitPrice: 20, quantity: 2, lineDiscount: 40, taxRate: 12 },
          { id: 'b', baseUnitPrice: 50, quantity: 2, taxExempt: true, taxRate: 12 },
        ],
        orderDiscount: 30,
        serviceChargeRate: 10,
        tip: 5,
      },
      {
        baseSubtotal: 300,
        modifierTotal: 40,
        lineDiscountTotal: 40,
        allocatedOrderDiscount: [
          { id: 'a', amount: 20 },
          { id: 'b', amount: 10 },
        ],
        serviceCharge: 27,
        tax: 21.6,
        total: 323.6,
      },
    ],
  ])('handles %s', (_, input, expected) => {
    expect(calculateTransaction(input)).toMatchObject(expected);
  });
});
