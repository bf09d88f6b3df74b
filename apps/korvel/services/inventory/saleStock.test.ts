/*
 * Checks how sales leave the stock and how voids and refunds bring the goods back, in total and
 * batch by batch. The first test looks at the planned movements alone. The others record a
 * purchase, run the sale and its return inside `writeTogether`, and read the levels back from the
 * ledger. Each of those uses a product of its own, so their expected levels do not mix.
 */
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction, TransactionItem, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { setClock } from '@/apps/korvel/testing/clock';
import {
  returnRefundedStock,
  returnVoidedStock,
  takeSaleFromStock,
  transactionInventoryPlan,
} from './saleStock';

const branch = { businessId: 'shop', branchId: 'main' };
/**
 * The line's id is the product's id unless `more` says otherwise. Two lines of one product need
 * different ids as soon as a refund has to name one of them.
 */
const line = (productId: string, qty: number, more: Partial<TransactionItem> = {}) =>
  ({ id: productId, productId, name: productId, qty, ...more }) as TransactionItem;
const sale = (items: TransactionItem[], status = 'completed') =>
  ({ ...branch, id: 'tx-1', transactionNumber: 'TX-1', status, items }) as SaleTransaction;

test('a sale takes out what it sold in base units, a product at a time, and nothing for dishes or fees', () => {
  // The first and third lines join into one movement of 50 + 1 = 51, as a line without a base
  // quantity counts its `qty`. The small variant stays apart. Three sheets of 2.4 m also take out
  // 7.2 m.
  const items = [
    line('rice', 2, { baseQuantity: 50 }),
    line('sheet', 3, { roofing: { lengthMeters: 2.4 } as TransactionItem['roofing'] }),
    line('rice', 1),
    line('rice', 1, { variantId: 'small' }),
    line('latte', 1, { inventoryPolicy: 'recipe' }),
    line('fee', 1, { inventoryPolicy: 'none' }),
  ];
  const plan = transactionInventoryPlan(sale(items));
  expect(
    plan.map(({ productId, variantId, quantityDelta, meterDelta }) => [
      productId,
      variantId,
      quantityDelta,
      meterDelta,
    ]),
  ).toEqual([
    ['rice', undefined, -51, 0],
    ['sheet', undefined, -3, -7.2],
    ['rice', 'small', -1, 0],
  ]);
  expect(transactionInventoryPlan(sale(items, 'voided'))).toEqual([]);
  // A quantity of zero for directly sold goods is an error, not a line that is quietly passed
  // over.
  expect(() => transactionInventoryPlan(sale([line('rice', 0)]))).toThrow('Invalid stock quantity for rice.');
});

test('a void puts the goods back into the batches that they came from, once', async () => {
  // The clock is set before the batch's expiry date, so the outcome does not depend on the day the
  // test runs.
  setClock('2026-05-15T09:00:00+08:00');
  const details = {
    expiryDate: '2026-06-01',
    source: 'purchase' as const,
    receivedAt: '2026-01-01T00:00:00Z',
  };
  const received = { ...branch, productId: 'milk', type: 'purchase' as const };
  // Ten come without a batch and four in the batch june, 14 in all. The sale of 6 empties june
  // first and takes the other 2 from the goods without a batch.
  await recordStock([
    { ...received, quantityDelta: 10 },
    { ...received, quantityDelta: 4, lots: [{ lotId: 'june', quantityDelta: 4, details }] },
  ]);
  const sold = sale([line('milk', 6)]);
  await writeTogether((together) => takeSaleFromStock(sold, together));
  const level = async () => (await levelsOf(branch, [{ productId: 'milk' }]))[0];
  expect(await level()).toMatchObject({ quantity: 8, lots: { june: { quantity: 0, sold: 4 } } });
  // The second round asks for the same return again. The level must stay at 14, where counting it
  // twice would give 20.
  for (let time = 0; time < 2; time += 1)
    await writeTogether((together) => returnVoidedStock(sold, together));
  expect(await level()).toMatchObject({ quantity: 14, lots: { june: { quantity: 4, sold: 0 } } });
});

test('nobody is refused because the chosen batch has too few: the rest is of what expires first', async () => {
  const receivedAt = '2026-01-01T00:00:00Z';
  const batch = (lotId: string, expiryDate: string) => ({
    lotId,
    quantityDelta: 2,
    details: { expiryDate, source: 'purchase' as const, receivedAt },
  });
  const lots = [batch('may', '2027-05-01'), batch('june', '2027-06-01'), batch('july', '2027-07-01')];
  await recordStock([{ ...branch, productId: 'bread', type: 'purchase', quantityDelta: 6, lots }]);
  // Three are wanted from july, which holds 2. The missing one and the line without a batch make
  // 2, and these come out of may, the first to expire. June keeps its 2.
  const sold = sale([line('bread', 3, { batchId: 'july' }), line('bread', 1)]);
  await writeTogether((together) => takeSaleFromStock({ ...sold, id: 'tx-bread' }, together));
  expect((await levelsOf(branch, [{ productId: 'bread' }]))[0]).toMatchObject({
    quantity: 2,
    lots: { may: { quantity: 0 }, june: { quantity: 2 }, july: { quantity: 0 } },
  });
});

test('goods that a customer brings back are in their batches again, what expires first before the rest', async () => {
  const batch = (lotId: string, expiryDate: string) => ({
    lotId,
    quantityDelta: 4,
    details: { expiryDate, source: 'purchase' as const, receivedAt: '2026-01-01T00:00:00Z' },
  });
  const lots = [batch('may', '2027-05-01'), batch('june', '2027-06-01')];
  await recordStock([{ ...branch, productId: 'syrup', type: 'purchase', quantityDelta: 8, lots }]);
  // Seven are sold over two lines: 4 from may and 3 from june, which leaves 1 in june.
  const sold = { ...sale([line('syrup', 6), line('syrup', 1, { id: 'one more' })]), id: 'tx-syrup' };
  await writeTogether((together) => takeSaleFromStock(sold, together));
  const bringBack = async (id: string, quantities: Readonly<Record<string, number>>) => {
    const lineAllocations = Object.entries(quantities).map(([transactionItemId, quantity]) => ({
      transactionItemId,
      quantity,
      restock: true,
    }));
    const refund = { id, lineAllocations } as unknown as TransactionRefund;
    await writeTogether((together) => returnRefundedStock(refund, sold, together));
    const [level] = await levelsOf(branch, [{ productId: 'syrup' }]);
    return [level?.quantity, level?.lots.may?.quantity, level?.lots.june?.quantity];
  };
  // Both lines draw on the same batches, so the second must count what the first has just put
  // back. Together they return 3, all to may.
  expect(await bringBack('first', { syrup: 2, 'one more': 1 })).toEqual([4, 3, 1]);
  // May lacks only 1 by now, so it takes 1 of the 2 and june gets the other. This works only if
  // the first refund's return is counted.
  expect(await bringBack('second', { syrup: 2 })).toEqual([6, 4, 2]);
});

test('half a kilo that was sold by the gram comes back as half a kilo, though its stock is counted in kilos by now', async () => {
  await recordStock([{ ...branch, productId: 'beans', type: 'purchase', quantityDelta: 2000 }]);
  // The line keeps the unit it was sold in. Without it nothing would tell that 500 means grams
  // once the product is counted in kilos.
  const sold = sale([line('beans', 500, { baseUnit: 'g' })]);
  await writeTogether((together) => takeSaleFromStock(sold, together));
  await products.save([{ ...branch, id: 'beans', name: 'Beans', unit: 'kg' } as CatalogProduct]);
  // After the sale 1500 are left, which is 1.5 in the new unit, hence the change of -1498.5. The
  // void then adds 0.5, not 500, and the level is 2.
  const counted = { ...branch, productId: 'beans', type: 'stock_count', counted: 1.5 } as const;
  await recordStock([{ ...counted, quantityDelta: -1498.5 }]);
  await writeTogether((together) => returnVoidedStock(sold, together));
  expect((await levelsOf(branch, [{ productId: 'beans' }]))[0]?.quantity).toBe(2);
});
