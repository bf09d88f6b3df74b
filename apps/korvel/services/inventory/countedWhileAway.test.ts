/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Own = typeof import('@/apps/korvel/offline/inventory/stockLedger') &
  typeof import('@/apps/korvel/services/catalog/goodsWrites') &
  typeof import('./csv/importInventoryCsv') &
  typeof import('./csv/parseInventoryCsv') &
  typeof import('./stockCommands') &
  typeof import('@/apps/korvel/offline/session/verifiedSession');

const load = (): Own => ({
  ...require('@/apps/korvel/offline/inventory/stockLedger'),
  ...require('@/apps/korvel/services/catalog/goodsWrites'),
  ...require('./csv/importInventoryCsv'),
  ...require('./csv/parseInventoryCsv'),
  ...require('./stockCommands'),
  ...require('@/apps/korvel/offline/session/verifiedSession'),
});

const pause = () => new Promise((resolve) => setTimeout(resolve, 5));

test('a count holds what another till had sold by then, whichever of the two the cloud hears of first', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const tills = [await business.openTill(), await business.openTill()] as [TestTill<Own>, TestTill<Own>];
  for (const { own } of tills) await own.saveVerifiedKorvelSession(business.session);
  const [counter, office] = tills;

  const details = (expiryDate: string) => ({
    expiryDate,
    source: 'purchase' as const,
    receivedAt: '2026-12-01',
  });
  const stockOf = async ({ own }: TestTill<Own>, productId: string) => {
    const [level] = await own.levelsOf(branch, [{ productId }]);
    return [level?.quantity, level?.lots.june?.quantity, level?.lots.july?.quantity].join();
  };

  /** The sum and number of an item's movements in the cloud. */
  const heard = async (productId: string) => {
    const [found] = await business.cloud.sql<{ sum: string; count: string }>(
      `select sum(quantity_delta) as sum, count(*) as count from korvel_inventory_movements
       where product_id = '${productId}'`,
    );
    return { sum: Number(found?.sum), count: Number(found?.count) };
  };

  const byHand = (productId: string, counted: number) =>
    office.own.countStock({ ...branch, productId }, counted, 'Stock count');
  const fromFile = (productId: string, counted: number) =>
    office.own.importInventoryCsv({
      ...branch,
      preview: office.own.parseInventoryCsv(`product,sku,stock\nSuka,${productId},${counted}`),
    });
  const suka = { ...branch, name: 'Suka', categoryId: '', unit: 'bottle', sellingPrice: 25 };

  for (const [[first, last], count] of [
    [tills, byHand],
    [[office, counter], fromFile],
  ] as const) {
    const productId = randomUUID();
    await office.own.createProduct({ ...suka, id: productId, sku: productId });
    const item = { ...branch, productId };
    const move = ({ own }: TestTill<Own>, quantityDelta: number, change?: Partial<MovementInput>) =>
      own.recordStock([{ ...item, type: 'sale', quantityDelta, ...change }]);
    await move(office, 10, {
      type: 'purchase',
      lots: [
        { lotId: 'june', quantityDelta: 5, details: details('2027-06-01') },
        { lotId: 'july', quantityDelta: 5, details: details('2027-07-01') },
      ],
    });
    await until(async () => (await stockOf(counter, productId)) === '10,5,5');
    for (const till of tills) till.setOnline(false);

    await move(counter, -3);
    await pause();
    // 7 should be there, of which the office knows nothing; 1 is lost. It then sells 1, and the counter 2.
    await count(productId, 6);
    await pause();
    await move(office, -1);
    await move(counter, -2);

    first.setOnline(true);
    await until(async () => (await heard(productId)).count > (first === counter ? 2 : 1));
    last.setOnline(true);
    for (const till of tills) await until(async () => (await stockOf(till, productId)).startsWith('3,'));
    expect((await heard(productId)).sum).toBe(3);
    // Both tills took June's last: what the count had found missing of July's is there.
    expect(await stockOf(counter, productId)).toBe('3,-1,4');
  }
  await business.end();
});

test('a mistake that two people put right while they are apart is put right once', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const tills = [await business.openTill(), await business.openTill()];
  for (const { own } of tills) await own.saveVerifiedKorvelSession(business.session);
  const [bread, nails, milk] = [randomUUID(), randomUUID(), randomUUID()];
  const expiryDate = '2031-01-01';
  const details = { expiryDate, source: 'purchase' as const, receivedAt: '2026-12-01' };
  const batches = ['typo', 'other'].map((lotId) => ({ lotId, quantityDelta: 100, details }));
  await tills[0]?.own.recordStock([
    { ...branch, productId: bread, type: 'purchase', quantityDelta: 200, lots: batches },
    { ...branch, productId: nails, type: 'purchase', quantityDelta: 100 },
    {
      ...branch,
      productId: milk,
      type: 'purchase',
      quantityDelta: 14,
      lots: [
        { lotId: 'sour', quantityDelta: 4, details: { ...details, expiryDate: '2026-12-02' } },
        { lotId: 'fresh', quantityDelta: 10, details },
      ],
    },
  ]);
  const stock = () =>
    Promise.all(
      tills.map(async ({ own }) => {
        const levels = await own.levelsOf(
          branch,
          [bread, nails, milk].map((productId) => ({ productId })),
        );
        return levels.map(({ quantity }) => quantity).join();
      }),
    );
  await until(async () => (await stock()).join(' ') === '200,100,14 200,100,14');
  for (const till of tills) till.setOnline(false);

  for (const [index, { own }] of tills.entries()) {
    await own.recordStock([{ ...branch, productId: bread, type: 'sale', quantityDelta: -1 }]);
    const lot = (id: string, quantity: number) => ({ id, expiryDate, quantity });
    const levels = await own.levelsOf(branch, [{ productId: bread }]);
    const opened = Object.entries(levels[0]?.lots ?? {}).map(([id, { quantity }]) => lot(id, quantity));
    // The second one finds a mistake more than the first.
    const typed = opened.map(({ id, quantity }) => lot(id, id === 'typo' ? 10 : index === 1 ? 50 : quantity));
    await own.saveLots({ ...branch, productId: bread }, opened, typed);
    await own.changeStock({ ...branch, productId: milk }, { type: 'expired', quantityDelta: -4, reason: '' });
    const undated = (quantity: number) => [{ expiryDate: '', quantity }];
    await own.saveLots({ ...branch, productId: nails }, undated(100), undated(10));
  }
  for (const till of tills) till.setOnline(true);
  // 10 and 50, less what the one of them sold whose own count of the batch came too late.
  const isRight = async () => (await stock()).join(' ') === '59,10,10 59,10,10';
  await until(isRight).catch(() => undefined);
  expect(await stock()).toEqual(['59,10,10', '59,10,10']);
  await business.end();
});
