/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { MovementInput } from '@/apps/korvel/offline/inventory/records';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Stock = typeof import('@/apps/korvel/offline/inventory/stockLedger');

test('two tills that are without a network in turn end with the stock that was sold and received', async () => {
  const business = await openTestBusiness({
    load: (): Stock => require('@/apps/korvel/offline/inventory/stockLedger'),
  });
  const { cloud, openTill, session } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const tills = [await openTill(), await openTill()];
  const productId = randomUUID();
  const quantities = () =>
    Promise.all(tills.map(async ({ own }) => (await own.levelsOf(branch, [{ productId }]))[0]?.quantity));
  const move = (till: TestTill<Stock> | undefined, quantityDelta: number, sourceId?: string) => {
    const type = quantityDelta > 0 ? 'purchase' : 'sale';
    const movement: MovementInput = { ...branch, productId, type, quantityDelta, sourceId };
    return till?.own.recordStock([movement]);
  };

  let expected = 0;
  // The same delivery, entered at both tills.
  for (const till of tills) await move(till, 100, 'delivery');
  expected += 100;
  for (let round = 0; round < 12; round += 1) {
    const [away, here] = round % 2 ? tills : [...tills].reverse();
    away?.setOnline(false);
    await move(away, -(round + 0.5));
    await move(here, -1);
    await move(here, 2.25);
    expected -= round + 0.5 + 1 - 2.25;
    away?.setOnline(true);
  }
  await until(
    async () => JSON.stringify(await quantities()) === JSON.stringify([expected, expected]),
    30_000,
  );
  const sums = await cloud.sql<{ level: string; sum: string }>(
    `select (select current_stock from korvel_inventory) as level, sum(quantity_delta) as sum
     from korvel_inventory_movements`,
  );
  expect(sums.map(({ level, sum }) => [Number(level), Number(sum)])).toEqual([[expected, expected]]);

  await business.end();
}, 120_000);
