/*
 * Draws till and table numbers in turn and expects no clash, though no order is stored that could
 * show which are taken.
 */
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { nextPosOrderNumber } from '@/apps/korvel/services/pos/posOrderNumbers';
import { nextFoodOrderNumber } from './orderNumbers';

test('a coffee that was paid first and a table never have the same number', async () => {
  const numberOfTable = () =>
    writeTogether((together) =>
      nextFoodOrderNumber({ businessId: 'b1', branchId: 'm1' }, 'tablet', together),
    );
  const called = new Set<string>();
  for (let guest = 0; guest < 12; guest += 1) {
    called.add(nextPosOrderNumber());
    called.add(await numberOfTable());
  }
  // Twelve rounds of two draws make 24, and a number given twice would count once.
  expect(called.size).toBe(24);
});
