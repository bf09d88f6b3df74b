/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Own = typeof import('@/apps/korvel/offline/inventory/stockLedger') &
  typeof import('@/apps/korvel/services/catalog/goodsWrites') &
  typeof import('@/apps/korvel/offline/catalog/catalogKinds') &
  typeof import('@/apps/korvel/offline/store/businessFile') &
  typeof import('@/apps/korvel/offline/inventory/inventoryRepository') &
  typeof import('@/apps/korvel/services/cloud/syncRegistry') &
  typeof import('./bulkUpdateProducts') &
  typeof import('./stockCountService') &
  typeof import('./saleStock') &
  typeof import('@/apps/korvel/offline/session/verifiedSession');

const load = (): Own => ({
  ...require('@/apps/korvel/offline/inventory/stockLedger'),
  ...require('@/apps/korvel/services/catalog/goodsWrites'),
  ...require('@/apps/korvel/offline/catalog/catalogKinds'),
  ...require('@/apps/korvel/offline/store/businessFile'),
  ...require('@/apps/korvel/offline/inventory/inventoryRepository'),
  ...require('@/apps/korvel/services/cloud/syncRegistry'),
  ...require('./bulkUpdateProducts'),
  ...require('./stockCountService'),
  ...require('./saleStock'),
  ...require('@/apps/korvel/offline/session/verifiedSession'),
});

test('kilos that another till tells of late are taken off as grams, whenever it sold them', async () => {
  const business = await openTestBusiness({ load });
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
    // A sale before anybody counted takes nothing off, in whatever unit.
    await office.own.recordStock([{ ...item, type: 'sale', quantityDelta: -2, unit: 'kg' }]);
    await new Promise((resolve) => setTimeout(resolve, 5));
    await office.own.recordStock([{ ...item, type: 'purchase', quantityDelta: 10, unitCost: 60 }]);
    await until(async () => (await stockOf(counter, item.productId)) === '10,60,10');
    await until(async () => !(await office.hasUnsent()));
    for (const till of [counter, office]) till.setOnline(false);

    await counter.own.recordStock([{ ...item, type: 'sale', quantityDelta: -3 }]);
    await new Promise((resolve) => setTimeout(resolve, 20));
    await office.own.bulkUpdateProducts(branch, [item.productId], { unit: 'g' });
    await new Promise((resolve) => setTimeout(resolve, 20));
    await office.own.recordStock([{ ...item, type: 'sale', quantityDelta: -500 }]);
    // Nobody has told the counter.
    await counter.own.recordStock([{ ...item, type: 'sale', quantityDelta: -2, unit: 'kg' }]);

    first.setOnline(true);
    await until(async () => !(await first.hasUnsent()));
    last.setOnline(true);
    for (const till of [counter, office])
      await until(async () => (await stockOf(till, item.productId)) === '4500,0.06,10000');
  }
  await business.end();
});

test('a count in kilos holds for what was sold before it, also where it is approved in grams', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  for (const { own } of [counter, office]) await own.saveVerifiedKorvelSession(business.session);
  const item = { ...branch, productId: randomUUID() };
  const stockIs = (quantity: number) =>
    until(async () => {
      const levels = await Promise.all([counter, office].map(({ own }) => own.levelsOf(branch, [item])));
      return levels.every(([level]) => level?.quantity === quantity && level.cloud?.quantity === quantity);
    });
  const sugar = { ...branch, name: 'Asukal', categoryId: '', unit: 'kg', sellingPrice: 80 };
  await office.own.createProduct({ ...sugar, id: item.productId });
  await office.own.recordStock([{ ...item, type: 'purchase', quantityDelta: 10 }]);
  await stockIs(10);
  counter.setOnline(false);
  await counter.own.recordStock([{ ...item, type: 'sale', quantityDelta: -1, unit: 'kg' }]);
  await new Promise((resolve) => setTimeout(resolve, 20));
  const count = { counted: 8, countedAt: new Date().toISOString() };
  await new Promise((resolve) => setTimeout(resolve, 20));
  await office.own.bulkUpdateProducts(branch, [item.productId], { unit: 'g' });
  await office.own.recordStock([{ ...item, type: 'stock_count', quantityDelta: -2000, ...count }]);
  await until(async () => !(await office.hasUnsent()));
  counter.setOnline(true);
  await stockIs(8000);
  await business.end();
});

test('goods that nobody had counted begin with their first number, whatever their unit was when some were sold', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  for (const { own } of [counter, office]) await own.saveVerifiedKorvelSession(business.session);
  const pause = () => new Promise((resolve) => setTimeout(resolve, 10));
  for (const isCountedFirst of [false, true]) {
    const item = { ...branch, productId: randomUUID() };
    const sell = ({ own }: TestTill<Own>, quantityDelta: number, unit: string) =>
      own.recordStock([{ ...item, type: 'sale', quantityDelta, unit }]);
    const sugar = { ...branch, name: 'Asukal', categoryId: '', unit: 'kg', sellingPrice: 80 };
    await office.own.createProduct({ ...sugar, id: item.productId });
    await sell(office, -2, 'kg');
    await until(async () => (await counter.own.products.get(branch, item.productId)) !== null);
    counter.setOnline(false);
    await sell(counter, -1, 'kg');
    await pause();
    const { id } = await office.own.stockCountService.createDraft(branch);
    const row = await office.own.inventoryRepository.get(branch, item.productId);
    if (!row) throw new Error('No item.');
    await office.own.stockCountService.updateDraftItemActual(id, row, { actualStock: 8 });
    await office.own.stockCountService.submitForReview(branch, id);
    await pause();
    await sell(office, -3, 'kg');
    await office.own.bulkUpdateProducts(branch, [item.productId], { unit: 'g' });
    await pause();
    await sell(office, -500, 'g');
    const soldInGrams = `select 1 from korvel_inventory_movements where product_id = '${item.productId}' and quantity_delta = -500`;
    await until(async () => (await business.cloud.sql(soldInGrams)).length > 0);
    if (isCountedFirst) await office.own.stockCountService.approve(branch, id);
    else await office.own.recordStock([{ ...item, type: 'purchase', quantityDelta: 10_000 }]);
    const levelAt = async ({ own }: TestTill<Own>) => (await own.levelsOf(branch, [item]))[0];
    const expected = isCountedFirst ? 4500 : 10_000;
    expect((await levelAt(office))?.quantity).toBe(expected);
    const inCloud = async () => (await levelAt(office))?.cloud?.quantity;
    // The cloud says so before it hears of the counter's sale.
    await until(async () => (await inCloud()) === expected).catch(() => undefined);
    expect(await inCloud()).toBe(expected);
    counter.setOnline(true);
    const isRight = async () =>
      (await Promise.all([counter, office].map(levelAt))).every(
        (level) => level?.quantity === expected && level.cloud?.quantity === expected,
      );
    await until(isRight).catch(() => undefined);
    expect((await levelAt(counter))?.quantity).toBe(expected);
    expect((await levelAt(office))?.cloud?.quantity).toBe(expected);
  }
  await business.end();
});

test('kilos come back as so many grams, once, at the till that sold them and at another', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  for (const { own } of [counter, office]) await own.saveVerifiedKorvelSession(business.session);
  const productId = randomUUID();
  const stockIs = (expected: string) =>
    until(async () => {
      const levels = await Promise.all(
        [counter, office].map(({ own }) => own.levelsOf(branch, [{ productId }])),
      );
      return levels.every(
        ([level]) =>
          [level?.quantity, level?.lots.june?.quantity, level?.cloud?.quantity].join() === expected,
      );
    });
  const sugar = { ...branch, name: 'Asukal', categoryId: '', unit: 'kg', sellingPrice: 80 };
  await office.own.createProduct({ ...sugar, id: productId });
  const details = {
    expiryDate: '2027-06-01',
    source: 'purchase',
    receivedAt: '2026-12-01T00:00:00Z',
  } as const;
  const lots = [{ lotId: 'june', quantityDelta: 5, details }];
  await office.own.recordStock([{ ...branch, productId, type: 'purchase', quantityDelta: 5, lots }]);
  await stockIs('5,5,5');

  const item = { id: 'line', productId, name: 'Asukal', qty: 2, baseQuantity: 2, baseUnit: 'kg', price: 80 };
  const saleOf = (id: string, qty: number) =>
    ({
      ...branch,
      id,
      transactionNumber: id,
      receiptNumber: id,
      status: 'completed',
      items: [{ ...item, qty, baseQuantity: qty }],
    }) as SaleTransaction;
  const [sold, other] = [saleOf('tx-1', 2), saleOf('tx-2', 3)];
  const refund = (id: string, quantity: number) =>
    ({ id, lineAllocations: [{ transactionItemId: 'line', quantity, restock: true }] }) as TransactionRefund;
  const giveBack = ({ own }: TestTill<Own>, id: string, quantity: number) =>
    own.writeTogether((together) => own.returnRefundedStock(refund(id, quantity), sold, together));
  for (const sale of [sold, other])
    await counter.own.writeTogether((together) => counter.own.takeSaleFromStock(sale, together));
  await stockIs('0,0,0');
  await giveBack(counter, 'half', 0.5);
  await stockIs('0.5,0.5,0.5');
  // Nothing is left of it when the unit changes.
  await counter.own.recordStock([{ ...branch, productId, type: 'damaged', quantityDelta: -0.5 }]);
  await stockIs('0,0,0');
  await office.own.bulkUpdateProducts(branch, [productId], { unit: 'g' });
  await until(async () => (await counter.own.products.get(branch, productId))?.unit === 'g');

  await giveBack(office, 'more', 1);
  await stockIs('1000,1000,1000');
  // Half a kilo is still with the customer.
  await giveBack(counter, 'too much', 1);
  await stockIs('1500,1500,1500');
  const voided = { ...other, status: 'voided' } as SaleTransaction;
  for (const { own } of [office, counter])
    await own.writeTogether((together) => own.returnVoidedStock(voided, together));
  await stockIs('4500,4500,4500');

  // Somebody brings goods back at a till that has not heard of another unit.
  const sellOne = async (id: string, baseQuantity: number, baseUnit: string) => {
    const sale = { ...sold, id, items: [{ ...item, qty: 1, baseQuantity, baseUnit }] } as SaleTransaction;
    await counter.own.writeTogether((together) => counter.own.takeSaleFromStock(sale, together));
    return sale;
  };
  const takenBack = [await sellOne('tx-3', 1000, 'g'), await sellOne('tx-4', 1000, 'g')];
  await stockIs('2500,2500,2500');
  const comeBackApart = async (unit: string) => {
    counter.setOnline(false);
    await office.own.bulkUpdateProducts(branch, [productId], { unit });
    await new Promise((resolve) => setTimeout(resolve, 20));
    const [returned, wrong] = takenBack.splice(0) as [SaleTransaction, SaleTransaction];
    await counter.own.writeTogether(async (together) => {
      await counter.own.returnRefundedStock(refund(`back in ${unit}`, 1), returned, together);
      await counter.own.returnVoidedStock({ ...wrong, status: 'voided' }, together);
    });
    counter.setOnline(true);
  };
  await comeBackApart('kg');
  await stockIs('4.5,4.5,4.5');
  takenBack.push(await sellOne('tx-5', 1, 'kg'), await sellOne('tx-6', 1, 'kg'));
  await stockIs('2.5,2.5,2.5');
  await comeBackApart('g');
  await stockIs('4500,4500,4500');
  await business.end();
});

test('a price that was typed for a kilo, while the office went over to grams, is none for a gram, whoever tells of it first', async () => {
  const business = await openTestBusiness({ load });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  for (const { own } of [counter, office]) await own.saveVerifiedKorvelSession(business.session);
  const inBoxes = { purchasePackName: 'box', purchasePackQuantity: 12 };
  const inBoxesOfSix = { ...inBoxes, purchasePackQuantity: 6 };
  for (const [first, last, hearsBeforeItTells] of [
    [office, counter, false],
    [office, counter, true],
    [counter, office, false],
  ] as const) {
    const shelf = [
      { unit: 'kg', to: { unit: 'g' }, after: '0.09 g, 0.18 g' },
      // Once the pack is the unit, it says no more how many there are in a box.
      { unit: 'pcs', ...inBoxes, to: { unit: 'box' }, after: '1080 box, 2160 box' },
      { unit: 'pcs', ...inBoxes, ofSize: inBoxesOfSix, to: { unit: 'box' }, after: '1080 box, 1080 box' },
      // What is sold by length costs the same a meter.
      { unit: 'sheet', tracksMeters: true, metersPerUnit: 3, to: { unit: 'm' }, after: '90 m, 180 m' },
      // Nothing says how many kilos a sack is: the office has said what one of them costs.
      { unit: 'sack', to: { unit: 'kg', sellingPrice: 2 }, after: '2 kg, 4 kg' },
    ].map((goods) => ({ ofSize: {}, ...goods, id: randomUUID(), sizeId: randomUUID() }));
    const pricesAt = async ({ own }: TestTill<Own>) => {
      const items = await Promise.all(
        shelf.flatMap(({ id, sizeId }) =>
          [id, sizeId].map((one) => own.inventoryRepository.get(branch, one)),
        ),
      );
      return items.map((item) => item && `${item.sellingPrice} ${item.unit}`).join(', ');
    };
    const comesTo = async (till: TestTill<Own>, expected: string) => {
      await until(async () => (await pricesAt(till)) === expected, 30_000).catch(() => undefined);
      expect(await pricesAt(till)).toBe(expected);
    };
    for (const { id, sizeId, to: _, after: __, ofSize, ...goods } of shelf) {
      const sugar = { ...branch, name: 'Asukal', categoryId: '', sellingPrice: 80 };
      await office.own.createProduct({ ...sugar, ...goods, id });
      await office.own.createVariant({
        ...branch,
        productId: id,
        id: sizeId,
        name: 'Pula',
        sellingPrice: 160,
        ...ofSize,
      });
    }
    await comesTo(
      counter,
      '80 kg, 160 kg, 80 pcs, 160 pcs, 80 pcs, 160 pcs, 80 sheet, 160 sheet, 80 sack, 160 sack',
    );
    for (const till of [counter, office]) till.setOnline(false);
    for (const { id, sizeId, to } of shelf) {
      await counter.own.bulkUpdateProducts(branch, [id], { sellingPrice: 90 });
      await counter.own.bulkUpdateProducts(branch, [sizeId], { sellingPrice: 180 });
      await office.own.bulkUpdateProducts(branch, [id], to);
      if (to.sellingPrice) await office.own.bulkUpdateProducts(branch, [sizeId], { sellingPrice: 4 });
    }
    const [{ id: productId = '' } = {}] = shelf;
    const large = { ...branch, productId, id: randomUUID(), name: 'Malaki', sellingPrice: 200 };
    await counter.own.createVariant(large);
    first.setOnline(true);
    const after = shelf.map(({ after }) => after).join(', ');
    await until(async () => !(await first.hasUnsent()));
    if (hearsBeforeItTells) {
      last.stopSync();
      last.setOnline(true);
      const dataset = 'catalog';
      const heard = { version: 1, dataset, module: 'shared', operation: 'UPDATE', changedAt: '' } as const;
      for (const table of ['korvel_products', 'korvel_variants']) {
        const rows = await business.cloud.sql<{ id: string; record: Record<string, unknown> }>(
          `select id, to_jsonb(goods) as record from ${table} goods`,
        );
        const changes = rows.map(({ id, record }) => ({ ...heard, table, entityId: id, record }));
        await last.own
          .moduleSyncAdapters(dataset)
          .get(table)
          ?.applyChanges({ ...branch, module: 'cafe', changes });
      }
      expect(await pricesAt(last)).toBe(after);
      last.startSync(business.session, 'retail');
    } else last.setOnline(true);
    for (const till of [counter, office]) await comesTo(till, after);
    const inCloud = `select 1 from korvel_variants where id = '${large.id}' and selling_price = 0.2 and unit = 'g'`;
    await until(async () => (await business.cloud.sql(inCloud)).length > 0, 30_000);
  }
  await business.end();
});
