import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { linesOfRow, paymentEventOf, type RowOfSale } from './orderRow';

test.each<[string, string | undefined, Partial<SaleTransaction>]>([
  [
    'a first part',
    'Deposit',
    { total: 300, advanceOrderPaymentKind: 'deposit', advanceOrderBalanceDue: 550 },
  ],
  ['all at once', 'Deposit', { total: 850, advanceOrderPaymentKind: 'deposit', advanceOrderBalanceDue: 0 }],
  [
    'the rest, before it is fetched',
    'Remaining balance settlement',
    { total: 550, advanceOrderPaymentKind: 'deposit', advanceOrderBalanceDue: 0 },
  ],
  ['the rest, with the cake', 'Remaining balance settlement', { total: 550 }],
  ['the cake alone', undefined, { total: 0 }],
])('of a cake for ₱850, %s is told as "%s"', (_, event, sale) => {
  const ordered = { advanceOrderNumber: 'ADV-1', advanceOrderTotal: 850 };
  expect(
    paymentEventOf({ advanceOrderPaymentKind: 'settlement', ...ordered, ...sale } as SaleTransaction),
  ).toBe(event);
});

test('whoever gets an order ready reads how long its sheets are, and of which color', () => {
  const sheet = { id: 'sheet', name: 'Rib-type', qty: 6, price: 585.6, lineTotal: 3513.6, unit: 'm' };
  const roofing = { lengthMeters: 2.44, color: 'Red' };
  const nails = { id: 'nails', name: 'Nails', qty: 0.75, price: 85, unit: 'kg', sellByKg: true };
  const feed = { id: 'feed', name: 'Feed', qty: 2, price: 1500, unit: 'sack', baseUnitQuantity: 50 };
  const raw = { items: [{ ...sheet, roofing, tracksMeters: true }, nails, feed] };
  expect(linesOfRow({ source: 'sale', raw } as unknown as RowOfSale)).toMatchObject([
    { name: 'Rib-type', sold: '6 (2.44 m)', note: 'Red' },
    { name: 'Nails', sold: '0.75 kg' },
    { name: 'Feed (sack)', sold: '2' },
  ]);
});
