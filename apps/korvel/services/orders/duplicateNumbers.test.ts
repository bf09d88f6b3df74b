import { readRows } from '@/apps/korvel/offline/store/businessFile';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openOrder } from './changeOrder';
import { GIVEN_TWICE, reconcileDuplicateFoodOrderNumbers } from './duplicateNumbers';
import { verticalPosService } from './verticalPosService';

const branch = { businessId: 'shop', branchId: 'main' };

test('of two tables that are called the same, the older keeps its number, once and for all', async () => {
  await enterWorkplace({ ...branch, userId: 'nena', role: 'owner' });
  const line = { id: 'a', productId: 'a', catalogItemId: 'a', name: 'Latte', quantity: 1, unitPrice: 100 };
  const head = { ...branch, kind: 'bill', vertical: 'cafe' } as const;
  const numbers = ['ORD-000001-1226', 'ORD-000001-1226', 'ORD-000002-1226'];
  const made: string[] = [];
  for (const [index, number] of numbers.entries()) {
    const order = await openOrder({ ...head, number }, () => ({ lines: [{ ...line, id: `line-${index}` }] }));
    made.push(order.id);
    await new Promise((resolve) => setTimeout(resolve, 2));
  }
  expect(await reconcileDuplicateFoodOrderNumbers(branch)).toBe(1);
  expect(await reconcileDuplicateFoodOrderNumbers(branch)).toBe(0);
  const shown = await Promise.all(made.map((orderId) => verticalPosService.getOrder({ ...branch, orderId })));
  const [first, second, third] = shown.map((order) => order?.orderNumber);
  expect([first, third]).toEqual([numbers[0], numbers[2]]);
  expect(new Set([first, second, third]).size).toBe(3);
});

test('only the orders of the last days are read for it', async () => {
  const plan = await readRows<{ detail: string }>(`EXPLAIN QUERY PLAN ${GIVEN_TWICE}`, [
    'shop',
    'main',
    '2026',
  ]);
  expect(plan[0]?.detail).toContain('created_at>?');
});
