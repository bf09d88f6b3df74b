import type { DatedCheck } from '@/apps/korvel/offline/pos/types';
import { collectedPaymentAmount, roofingReceivableSummary } from '@/apps/korvel/offline/sales/receivables';
import { transitionDatedCheck, validateDatedCheck } from './datedChecks';

const check: DatedCheck = { bank: 'BDO', date: '2026-03-10', status: 'pending' };

test.each([
  ['a blank bank, before the date', { bank: '  ', date: 'x' }, 'Enter the check bank.'],
  ['a day that does not exist', { bank: 'BDO', date: '2025-02-29' }, 'Enter a valid check date.'],
  ['a month that does not exist', { bank: 'BDO', date: '2025-13-01' }, 'Enter a valid check date.'],
])('refuses %s', (_, given, message) => {
  expect(() => validateDatedCheck(given)).toThrow(message);
});

test('clears on its date in Manila, bounces afterwards, and keeps the whole history', () => {
  const eve = '2026-03-09T15:30:00.000Z';
  const morning = '2026-03-09T23:30:00.000Z';
  expect(() => transitionDatedCheck(check, 'cleared', 'ana', eve)).toThrow('cannot clear before');

  const cleared = transitionDatedCheck(check, 'cleared', 'ana', morning);
  expect(cleared).toMatchObject({ status: 'cleared', clearedAt: morning });
  expect(transitionDatedCheck(cleared, 'cleared', 'ben', morning)).toBe(cleared);
  expect(() => transitionDatedCheck(cleared, 'deposited', 'ana', morning)).toThrow('not allowed');

  const bounced = transitionDatedCheck(cleared, 'bounced', 'ben', '2026-03-12T01:00:00.000Z');
  expect(bounced).not.toHaveProperty('clearedAt');
  expect(bounced.history).toEqual([
    { status: 'cleared', previousStatus: 'pending', at: morning, userId: 'ana' },
    { status: 'bounced', previousStatus: 'cleared', at: '2026-03-12T01:00:00.000Z', userId: 'ben' },
  ]);
  expect(() => transitionDatedCheck(bounced, 'cleared', 'ana', morning)).toThrow('not allowed');
});

const utang = { method: 'utang', amount: 100, status: 'confirmed' } as const;
const cleared = {
  method: 'check',
  amount: 200,
  status: 'pending',
  check: { ...check, status: 'cleared' },
} as const;
const deposited = { method: 'check', amount: 300, check: { ...check, status: 'deposited' } } as const;
const bounced = { method: 'check', amount: 400, check: { ...check, status: 'bounced' } } as const;
const failed = { method: 'gcash', amount: 500, status: 'failed' } as const;
const cash = { method: 'cash', amount: 600 } as const;

test('counts as collected only what the business has', () => {
  const payments = [utang, cleared, deposited, bounced, failed, cash];
  expect(payments.map(collectedPaymentAmount)).toEqual([0, 200, 0, 0, 0, 600]);
  expect(roofingReceivableSummary({ payments, total: 2100 })).toEqual({
    total: 2100,
    collected: 800,
    pendingChecks: 300,
    failedChecks: 400,
    balance: 1300,
  });
});

test('counts what earlier payments brought into an order', () => {
  const sale = { payments: [cash], total: 600, advanceOrderTotal: 10_000, advanceOrderBalanceDue: 2500 };
  expect(roofingReceivableSummary(sale)).toMatchObject({ total: 10_000, collected: 7500, balance: 2500 });
  expect(roofingReceivableSummary({ ...sale, advanceOrderBalanceDue: -5 }).balance).toBe(0);
});
