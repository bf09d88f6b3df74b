/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openShop } from './testing/openShop';
import { add, saleOf, sell } from './testing/sales';
import { TestCloud } from './testing/testCloud';

/**
 * Each test gets a cloud and a shop of its own and has to stop the cloud itself. The helpers close
 * over that shop, so they cannot touch another one.
 */
async function openShelf() {
  const cloud = await TestCloud.start();
  const shop = await openShop(cloud);
  const place = { businessId: shop.business, branchId: shop.branch };
  // Every call is a new movement with a fresh id and the present time. What is in more comes last
  // and so can add to or replace the fields before it.
  const move = (productId: string, quantityDelta: number, more: object) => {
    const at = new Date().toISOString();
    const movement = { ...place, id: randomUUID(), productId, quantityDelta, createdAt: at, ...more };
    return shop.device.rpc('korvel_record_stock', { p_movements: [movement] }).throwOnError();
  };
  // Goods on receipts are moved by move_sold, so it runs before the stock is read. A product
  // without an inventory row gives NaN, since Number(undefined) is NaN, and not a zero that would
  // look like an empty shelf.
  const stockOf = async (...goods: string[]) => {
    await cloud.sql(`select korvel.move_sold('${shop.business}', '0')`);
    const rows = await cloud.sql<{ product_id: string; stock: string }>(
      'select product_id, current_stock as stock from korvel_inventory',
    );
    return goods.map((id) => Number(rows.find(({ product_id }) => product_id === id)?.stock));
  };
  return { cloud, shop, place, move, stockOf };
}

test('goods of a receipt leave and come back with it, though the till that sold them never tells of them', async () => {
  const { cloud, shop, place, move, stockOf } = await openShelf();
  const [rice, oil] = [randomUUID(), randomUUID()];
  const stock = () => stockOf(rice, oil);
  // Stock goes by baseQuantity: rice loses 50 + 25 = 75. The dish takes its ingredients instead, 2
  // × 0.5 = 1 of oil, and the fee takes nothing. From 100 each, that leaves 25 and 99.
  const lines = [
    { id: 'rice', productId: rice, qty: 2, baseQuantity: 50, lineTotal: 60 },
    { id: 'more', productId: rice, qty: 1, baseQuantity: 25, lineTotal: 30 },
    {
      id: 'dish',
      productId: randomUUID(),
      qty: 2,
      lineTotal: 10,
      inventoryPolicy: 'recipe',
      uses: [{ productId: oil, quantity: 0.5 }],
    },
    { id: 'fee', productId: 'checkout-fee:bag', qty: 1, lineTotal: 0, inventoryPolicy: 'none' },
  ];

  for (const id of [rice, oil]) await move(id, 100, { type: 'purchase' });
  const sold = saleOf(shop, 100, { items: lines });
  await sell(shop, sold);
  expect(await stock()).toEqual([25, 99]);
  // The till is found again, and tells of it.
  await move(rice, -75, { type: 'sale', sourceId: sold.id });
  expect(await stock()).toEqual([25, 99]);

  // One of the two sold on this line, so half of its 50 comes back: 25 + 25 = 50.
  const lineAllocations = [{ transactionItemId: 'rice', quantity: 1, restock: true }];
  const refund = { ...place, id: randomUUID(), transactionId: sold.id, amount: 30, lineAllocations };
  const tenderAllocations = [{ method: 'cash', amount: 30 }];
  const back = { ...refund, tenderAllocations, idempotencyKey: 'back', createdAt: new Date().toISOString() };
  await sell(shop, sold, [back]);
  expect(await stock()).toEqual([50, 99]);
  const voidedAt = new Date(Date.now() + 1).toISOString();
  await sell(shop, { ...sold, status: 'voided', voidedAt, updatedAt: voidedAt });
  // The void returns only what is still out: 50 of rice and 1 of oil. Returning all 75 would put
  // rice at 125.
  expect(await stock()).toEqual([100, 100]);
  // What its till has told of is left alone.
  const known = saleOf(shop, 100, { items: lines });
  await sell(shop, known);
  // Here the till tells before the stock is next read, so the receipt must add nothing of its own
  // to either product.
  await move(rice, -75, { type: 'sale', sourceId: known.id });
  await move(oil, -1, { type: 'ingredient_consumption', sourceId: known.id });
  expect(await stock()).toEqual([25, 99]);
  await cloud.stop();
}, 180_000);

test('an impossible receipt moves nothing, and holds up none of those behind it', async () => {
  const { cloud, shop, move, stockOf } = await openShelf();
  const phone = await add(shop, 'korvel_products', { name: 'Phone', unit: 'pcs', selling_price: 9000 });
  await move(phone, 100, { type: 'purchase' });
  const line = { id: 'line', productId: phone, qty: 1, lineTotal: 100 };
  const uses = [{ productId: phone, quantity: 40 }];
  const coffee = { ...line, productId: randomUUID(), inventoryPolicy: 'recipe', uses };
  // The plain sale goes last, so 99 shows both that the two before it took nothing and that they
  // did not block it. Had the coffee taken its 40, 59 would be left.
  for (const sold of [coffee, { ...line, baseQuantity: 1e200 }, line]) {
    await sell(shop, saleOf(shop, 100, { items: [sold] }));
  }
  expect(await stockOf(phone)).toEqual([99]);
  await cloud.stop();
}, 180_000);

test('goods that come again after they were deleted for good have the stock that came then, also before their product', async () => {
  const { cloud, shop, move, stockOf } = await openShelf();
  const salt = await add(shop, 'korvel_products', { name: 'Salt', unit: 'kg', selling_price: 20 });
  await move(salt, 12, { type: 'purchase' });
  await shop.device.from('korvel_products').delete().eq('id', salt).throwOnError();
  // A till that has not heard of it yet.
  await move(salt, -1, { type: 'adjustment' });
  // NaN means that there is no inventory row: an adjustment alone does not bring deleted goods
  // back.
  expect(await stockOf(salt)).toEqual([Number.NaN]);
  await move(salt, 24, { type: 'purchase' });
  await move(salt, -2, { type: 'adjustment' });
  // Only what came from the new purchase on counts: 24 - 2 = 22. Neither the 12 from before the
  // deletion nor the -1 after it is in there.
  expect(await stockOf(salt)).toEqual([22]);
  await cloud.stop();
}, 180_000);
