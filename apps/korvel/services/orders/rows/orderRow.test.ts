import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { paymentEventOf } from './orderRow';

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
