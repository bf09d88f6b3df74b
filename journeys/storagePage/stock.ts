/*
 * Builds a shop's products, stock levels and sales in one branch, and offers the reads and writes
 * to try on them through the global stock. fill comes first: it enters the workplace and sets the
 * item count from which later calls work out product ids. Use an item count that divides by 100,
 * so that the steps of a fiftieth and a twentieth land on whole indexes.
 */
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import {
  levelIdOf,
  recordStock,
  stockLevels,
  stockMovements,
} from '@/apps/korvel/offline/inventory/stockLedger';
import type { StockLevel } from '@/apps/korvel/offline/inventory/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { bulkUpdateProducts } from '@/apps/korvel/services/inventory/bulkUpdateProducts';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { storeRecords } from './storeRecords';

// The shelves of a shop of any size, moved for years.

const branch = { businessId: 'b1', branchId: 'main' };
const MOVEMENTS_OF_A_STEP = 100_000;

const product = (index: number): CatalogProduct => ({
  ...branch,
  id: `product-${index}`,
  updatedAt: '2026-01-01T00:00:00.000Z',
  categoryId: 'food',
  name: `Corned beef ${index}`,
  sellingPrice: 25,
  unit: 'pc',
  itemKind: 'stock_item',
  inventoryPolicy: 'direct',
  status: 'active',
  availability: 'available',
});

/**
 * Quantities run from 0 to 39 against a peak of 40, so any forty products in a row include an
 * empty shelf and a nearly full one.
 */
const quantityOf = (index: number) => index % 40;

const level = (index: number): StockLevel => {
  const productId = `product-${index}`;
  const quantity = quantityOf(index);
  return {
    ...branch,
    id: levelIdOf(branch, { productId }),
    productId,
    quantity,
    meters: 0,
    peak: 40,
    lots: {},
    stockType: 'in_stock',
    enteredAt: '2026-01-01T00:00:00.000Z',
    movedAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-01-01T00:00:00.000Z',
  };
};

let items = 0;
let sold = 0;

const stock = {
  async fill(itemCount: number, movementCount: number) {
    items = itemCount;
    await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
    await storeRecords(products, itemCount, product);
    await storeRecords(stockLevels, itemCount, level);
    await stockMovements.count(branch);
    // Must be a whole number, because the SQL divides by it to find the product: with 1,000,000
    // movements of 5,000 items it is 200, and movement 399 goes to product-1.
    const eachItem = movementCount / itemCount;
    // A million records by way of JavaScript would take longer than all that is measured.
    for (let from = 0; from < movementCount; from += MOVEMENTS_OF_A_STEP) {
      // Each step is a write of its own, and both ends of its range are included, hence the - 1:
      // 250,000 movements go in as 0 to 99,999, 100,000 to 199,999 and 200,000 to 249,999. The
      // movements lie a minute apart, their times written in the same form as toISOString gives.
      await writeTogether(({ sql }) =>
        sql.run(
          `WITH RECURSIVE numbers (n) AS (SELECT ? UNION ALL SELECT n + 1 FROM numbers WHERE n < ?)
           INSERT INTO stock_movements (business_id, branch_id, id, updated_at, value, base, item, type, cause, created_at)
           SELECT 'b1', 'main', 'move-' || n, made, json_object('id', 'move-' || n, 'businessId', 'b1', 'branchId', 'main',
             'productId', item, 'type', 'sale', 'quantityDelta', -1, 'reason', 'POS sale', 'sourceId', 'tx-' || n,
             'createdAt', made, 'updatedAt', made), NULL, item, 'sale', 'tx-' || n || ':sale:' || item || ':base', made
           FROM (SELECT n, 'product-' || (n / ?) AS item,
             strftime('%Y-%m-%dT%H:%M:%fZ', 1600000000 + n * 60, 'unixepoch') AS made FROM numbers)`,
          [from, Math.min(movementCount, from + MOVEMENTS_OF_A_STEP) - 1, eachItem],
        ),
      );
    }
    return stockMovements.count(branch);
  },

  async openList() {
    const { records } = await inventoryRepository.page(branch);
    if (records.length !== 50) throw new Error('Not a full page.');
  },

  /** Sells one of fifty products that lie all over the file: what sells, sells often. */
  async moveOne() {
    sold += 1;
    // With 1,000 items the first sale takes product-20, the next product-40, and the fiftieth
    // comes round to product-0.
    const productId = `product-${(sold % 50) * (items / 50)}`;
    const saved = await recordStock([
      { ...branch, productId, type: 'sale', quantityDelta: -1, sourceId: `new-${sold}` },
    ]);
    if (saved.length !== 1) throw new Error('Not recorded.');
  },

  /** Reads the first page of the goods that have no cost and are in stock. */
  async findUncosted() {
    const filter = { ...branch, cost: 'without', inventoryStatus: 'in_stock' } as const;
    const { records } = await inventoryRepository.page(filter);
    if (records.length !== 50) throw new Error('Not a full page.');
  },

  /** Changes the prices of twenty products that lie all over the file. */
  async changePrices() {
    sold += 1;
    const ids = Array.from({ length: 20 }, (_, index) => `product-${index * (items / 20)}`);
    // The price runs from 25 to 33. Because sold has just gone up, two calls in a row set
    // different prices; sales move the same counter.
    await bulkUpdateProducts(branch, ids, { sellingPrice: 25 + (sold % 9) });
  },

  async countLow() {
    const { lowStockCount } = await inventoryRepository.summary(branch);
    if (lowStockCount === 0) throw new Error('Nothing is low.');
  },
};

export type Stock = typeof stock;

Object.assign(globalThis, { stock });
