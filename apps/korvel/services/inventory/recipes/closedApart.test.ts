/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('./productionBatches') as typeof import('./productionBatches')),
  ...(require('./recipeService') as typeof import('./recipeService')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
});

test('what is left of a batch leaves the stock once, though two devices close it apart and each in its own way', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { businessId, branchId, userId } = business.session;
  const scope = { businessId, branchId };
  const [kitchen, counter] = [await business.openTill(), await business.openTill()];
  const [pork, adobo, batchId] = [randomUUID(), randomUUID(), randomUUID()];
  const goods = { ...scope, categoryId: '', sellingPrice: 90, createdBy: userId };
  const { own } = kitchen;
  await own.createProduct({ ...goods, id: pork, name: 'Pork', unit: 'kg' });
  await own.createProduct({ ...goods, id: adobo, name: 'Adobo', unit: 'serving', itemKind: 'menu_item' });
  const part = { ingredientProductId: pork, ingredientName: 'Pork', quantity: 200, unit: 'g' };
  await own.createRecipeVersion({ ...scope, menuProductId: adobo, components: [part] });
  await own.startProductionBatch({
    ...scope,
    id: batchId,
    menuProductId: adobo,
    menuName: 'Adobo',
    plannedYield: 4,
  });
  const left = async (till: typeof kitchen) =>
    (await till.own.levelsOf(scope, [{ productId: adobo }]))[0]?.quantity;
  const hasBatch = async () => (await counter.own.pageProductionBatches(scope)).records.length === 1;
  await until(async () => (await left(counter)) === 4 && (await hasBatch()));

  for (const till of [kitchen, counter]) till.setOnline(false);
  await kitchen.own.closeProductionBatch({ ...scope, batchId, disposition: 'waste' });
  await counter.own.closeProductionBatch({ ...scope, batchId, disposition: 'staff_meal' });
  for (const till of [kitchen, counter]) till.setOnline(true);
  // Something else of the dish, so that both hear of the sum after the closing.
  await own.recordStock([{ ...scope, productId: adobo, type: 'adjustment', quantityDelta: 2 }]);
  await until(async () => (await left(kitchen)) === 2 && (await left(counter)) === 2);
  const [level] = await business.cloud.sql<{ stock: string }>(
    `select current_stock as stock from korvel_inventory where product_id = '${adobo}'`,
  );
  expect(Number(level?.stock)).toBe(2);
  await business.end();
});
