/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Own = typeof import('@/apps/korvel/offline/inventory/stockLedger') &
  typeof import('@/apps/korvel/services/catalog/goodsWrites') &
  typeof import('./bulkUpdateProducts') &
  typeof import('@/apps/korvel/offline/session/verifiedSession');

test('kilos that another till tells of late are not taken for grams', async () => {
  const business = await openTestBusiness({
    load: (): Own => ({
      ...require('@/apps/korvel/offline/inventory/stockLedger'),
      ...require('@/apps/korvel/services/catalog/goodsWrites'),
      ...require('./bulkUpdateProducts'),
      ...require('@/apps/korvel/offline/session/verifiedSession'),
    }),
  });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  for (const { own } of [counter, office]) await own.saveVerifiedKorvelSession(business.session);
  const stockOf = async ({ own }: TestTill<Own>, productId: string) => {
    const [level] = await own.levelsOf(branch, [{ productId }]);
    return [level?.quantity, level?.cost?.unit, level?.peak].join();
  };

  for (const [first, last] of [
    [counter, office],
    [office, counter],
  ] as const) {
    const item = { ...branch, productId: randomUUID() };
    const sugar = { ...branch, name: 'Asukal', categoryId: '', unit: 'kg', sellingPrice: 80 };
    await office.own.createProduct({ ...sugar, id: item.productId });
    await office.own.recordStock([{ ...item, type: 'purchase', quantityDelta: 10, unitCost: 60 }]);
    await until(async () => (await stockOf(counter, item.productId)) === '10,60,10');
    for (const till of [counter, office]) till.setOnline(false);

    await counter.own.recordStock([{ ...item, type: 'sale', quantityDelta: -3 }]);
    await new Promise((resolve) => setTimeout(resolve, 20));
    await office.own.bulkUpdateProducts(branch, [item.productId], { unit: 'g' });
    await new Promise((resolve) => setTimeout(resolve, 20));
    await office.own.recordStock([{ ...item, type: 'sale', quantityDelta: -500 }]);

    first.setOnline(true);
    await new Promise((resolve) => setTimeout(resolve, 1500));
    last.setOnline(true);
    for (const till of [counter, office])
      await until(async () => (await stockOf(till, item.productId)) === '9500,0.06,10000');
  }
  await business.end();
}, 120_000);
