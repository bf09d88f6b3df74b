/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Own = typeof import('@/apps/korvel/offline/inventory/stockLedger') &
  typeof import('@/apps/korvel/offline/inventory/stockCounts') &
  typeof import('@/apps/korvel/offline/session/verifiedSession') &
  typeof import('./stockCommands');

const load = (): Own => ({
  ...require('@/apps/korvel/offline/inventory/stockLedger'),
  ...require('@/apps/korvel/offline/inventory/stockCounts'),
  ...require('@/apps/korvel/offline/session/verifiedSession'),
  ...require('./stockCommands'),
});

const pause = () => new Promise((resolve) => setTimeout(resolve, 5));

test('what was sold before anybody said how many there are takes nothing off it, whichever till tells of it last', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const tills = [await business.openTill(), await business.openTill()] as [TestTill<Own>, TestTill<Own>];
  for (const { own } of tills) await own.saveVerifiedKorvelSession(business.session);
  const [counter, office] = tills;

  const levelAt = async ({ own }: TestTill<Own>, productId: string) => {
    const [level] = await own.levelsOf(branch, [{ productId }]);
    return own.isStockKnown(level) ? level?.quantity : 'unknown';
  };
  const inCloud = async (productId: string) => {
    const [row] = await business.cloud.sql<{ stock: string | null }>(
      `select korvel.counted_stock(level) as stock from korvel_inventory level where product_id = '${productId}'`,
    );
    return row && (row.stock === null ? 'unknown' : Number(row.stock));
  };
  const everywhere = async (productId: string) =>
    [...(await Promise.all(tills.map((till) => levelAt(till, productId)))), await inCloud(productId)].join();

  const move = (
    { own }: TestTill<Own>,
    productId: string,
    quantityDelta: number,
    type: MovementInput['type'],
  ) => own.recordStock([{ ...branch, productId, type, quantityDelta }]);
  const begin = {
    delivered: (productId: string) => move(office, productId, 24, 'purchase'),
    counted: (productId: string) => office.own.countStock({ ...branch, productId }, 24, 'Stock count'),
  };

  for (const [first, last] of [tills, [office, counter]] as const) {
    for (const enter of Object.values(begin)) {
      const productId = randomUUID();
      await move(counter, productId, -1, 'sale');
      await until(async () => (await everywhere(productId)) === 'unknown,unknown,unknown');
      for (const till of tills) till.setOnline(false);

      await move(counter, productId, -3, 'sale');
      await move(office, productId, -2, 'sale');
      await pause();
      await enter(productId);
      expect(await levelAt(office, productId)).toBe(24);
      await pause();
      await move(office, productId, -4, 'sale');
      // The counter has yet to hear that there is a number.
      await move(counter, productId, -5, 'sale');
      expect(await levelAt(counter, productId)).toBe('unknown');

      first.setOnline(true);
      await until(async () => (await inCloud(productId)) === (first === office ? 20 : 'unknown'));
      last.setOnline(true);
      await until(async () => (await everywhere(productId)) === '15,15,15').catch(() => undefined);
      expect(await everywhere(productId)).toBe('15,15,15');
    }
  }

  // Two deliveries that were taken in apart are both there.
  const productId = randomUUID();
  await move(counter, productId, -1, 'sale');
  for (const till of tills) till.setOnline(false);
  await move(counter, productId, 10, 'purchase');
  await pause();
  await move(counter, productId, -3, 'sale');
  await move(office, productId, -2, 'sale');
  await pause();
  await move(office, productId, 20, 'purchase');
  office.setOnline(true);
  await until(async () => (await inCloud(productId)) === 20);
  counter.setOnline(true);
  // The office's sale came after the first of them.
  await until(async () => (await everywhere(productId)) === '25,25,25').catch(() => undefined);
  expect(await everywhere(productId)).toBe('25,25,25');

  // A delivery that never came, and was taken back, leaves nobody's shelf sold out.
  const mistaken = randomUUID();
  for (const [quantityDelta, sourceId] of [
    [10, 'purchase:order:line:0-10:receipt'],
    [-2, undefined],
    [-10, 'purchase:order:line:0-10:receipt:back'],
  ] as const) {
    const type = sourceId ? 'purchase' : 'sale';
    await office.own.recordStock([{ ...branch, productId: mistaken, type, quantityDelta, sourceId }]);
    await pause();
  }
  expect(await levelAt(office, mistaken)).toBe('unknown');
  await until(async () => (await everywhere(mistaken)) === 'unknown,unknown,unknown');
  await move(counter, mistaken, 5, 'purchase');
  await until(async () => (await everywhere(mistaken)) === '5,5,5').catch(() => undefined);
  expect(await everywhere(mistaken)).toBe('5,5,5');

  const movements: Array<Parameters<Own['beginsStock']>[0]> = [
    { type: 'purchase', quantityDelta: 5 },
    { type: 'sale', quantityDelta: -5 },
    { type: 'customer_return', quantityDelta: 5 },
    { type: 'stock_count', quantityDelta: -5, counted: 0 },
    { type: 'stock_count', quantityDelta: 5, counted: 5, unitFactor: 1000 },
    { type: 'stock_count', quantityDelta: 5, isSettled: true },
    { type: 'adjustment', quantityDelta: 5, isStart: true },
  ];
  const asked = await business.cloud.sql<{ begins: boolean }>(
    `select korvel.begins_stock(it ->> 'type', (it ->> 'quantityDelta')::numeric, (it ->> 'counted')::numeric, it) as begins
     from jsonb_array_elements('${JSON.stringify(movements)}') with ordinality list(it, place) order by place`,
  );
  expect(asked.map(({ begins }) => begins)).toEqual(movements.map(office.own.beginsStock));
  await business.end();
});
