import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import './salesLedger';

const resolve = recordKinds().find(({ name }) => name === 'sales')?.options.cloud?.resolve;

test('a sale that was refunded here stays so, also when another till has changed it since and not heard of that', () => {
  const check = { method: 'check', amount: 100 };
  const sold = { businessId: 'shop', id: 't1', total: 100, status: 'completed', syncStatus: 'pending' };
  const mine = {
    ...sold,
    payments: [check],
    updatedAt: '1',
    status: 'partially_refunded',
    refundedTotal: 40,
  };
  const payments = [{ ...check, saidAt: '1' }];
  const theirs = { ...sold, payments, updatedAt: '2', note: 'The check has cleared' };
  const both = { note: theirs.note, status: 'partially_refunded', refundedTotal: 40 };
  expect(resolve?.(mine, theirs, true)).toMatchObject({ ...both, payments });
  // Whichever of them is newer.
  expect(resolve?.({ ...mine, updatedAt: '3' }, theirs, true)).toMatchObject({ refundedTotal: 40, payments });
});
