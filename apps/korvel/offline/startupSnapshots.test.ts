/*
 * Checks the snapshots that the sale screen and the stock list start from: how they are built, cut
 * down when read from storage, and shared between callers. Products and categories are saved
 * through their own stores, while stock counts and inventory pages come from mocks.
 */
import { keyValueStore } from '@/platform/keyValueStore';
import { categories, products } from './catalog/catalogKinds';
import { type PosCatalogItem, posCatalogSnapshotService as pos } from './catalog/posCatalogSnapshotService';
import type { CatalogProduct } from './catalog/records';
import { inventoryRepository } from './inventory/inventoryRepository';
import { inventoryStartupSnapshotService as stock } from './inventory/inventoryStartupSnapshotService';
import type { InventoryRow } from './inventory/records';

/**
 * The category `cans` is never saved, so by default neither category nor unit makes a product sold
 * by weight.
 */
const product = (id: string, more: Partial<CatalogProduct> = {}): CatalogProduct => ({
  id,
  businessId: 'b/1',
  branchId: 'main',
  name: id,
  sellingPrice: 12.5,
  categoryId: 'cans',
  unit: 'pcs',
  itemKind: 'stock_item',
  inventoryPolicy: 'direct',
  status: 'active',
  availability: 'available',
  updatedAt: '',
  ...more,
});
/**
 * Calls reach the real repository until the last test supplies rows. That test also counts calls,
 * so a page read in an earlier test could upset it.
 */
const page = jest.spyOn(inventoryRepository, 'listInventoryCursorPage');

test('the sale screen’s first tiles carry price, stock and unit of sale', async () => {
  const category = { businessId: 'b/1', sortOrder: 0, status: 'active', updatedAt: '' } as const;
  // Only the first name makes its products sell by the kilo, despite its spaces and capitals: rice
  // does, nails under plain `Kg` do not.
  await categories.save([
    { ...category, id: 'weighed', name: '  KG Products ' },
    { ...category, id: 'kg', name: 'Kg' },
  ]);
  await products.save([
    product('adobo', { inventoryPolicy: 'recipe' }),
    product('nails', { categoryId: 'kg' }),
    product('rice', { categoryId: 'weighed' }),
    product('sardines'),
    product('sugar', { unit: 'Kilograms' }),
  ]);
  // Answers one build only, and knows only rice. A directly counted product missing from the map
  // has 0 and is out of stock, whereas adobo, made by recipe, gets 999999 and stays available.
  jest
    .spyOn(inventoryRepository, 'getInventoryStockByCatalogId')
    .mockResolvedValueOnce(new Map([['rice', 40]]));
  const snapshot = await pos.loadOrBuild('b/1', 'main');
  const tiles = snapshot?.items.map((tile) => [tile.id, tile.availableStock, tile.status, tile.sellByKg]);
  expect(tiles).toEqual([
    ['adobo', 999999, 'available', false],
    ['nails', 0, 'out_of_stock', false],
    ['rice', 40, 'available', true],
    ['sardines', 0, 'out_of_stock', false],
    ['sugar', 0, 'out_of_stock', true],
  ]);
  // The slash in `b/1` becomes an underscore in the key.
  expect(await keyValueStore.keys('korvel.pos')).toEqual(['korvel.pos.catalog-snapshot.v1.b_1.main']);
  // `toBe` asks for the very same object: a second load must neither build nor parse again.
  expect(await pos.loadOrBuild('b/1', 'main')).toBe(pos.peek('b/1', 'main'));
});

test('a stored snapshot is cut to what a screen shows; one without items is built again', async () => {
  const tile = { id: 'a' } as PosCatalogItem;
  const store = (branch: string, items: unknown) =>
    keyValueStore.setItem(
      `korvel.pos.catalog-snapshot.v1.b1.${branch}`,
      JSON.stringify({ items, updatedAt: '2026-03-02' }),
    );
  await store('full', Array(120).fill(tile));
  await store('empty', []);
  await store('broken', 'x');
  expect((await pos.load('b1', 'full'))?.items).toHaveLength(80);
  expect(await pos.load('b1', 'broken')).toBeNull();
  // The empty list counts as no snapshot, and a rebuild finds no products for `b1` either, hence
  // null.
  expect(await pos.loadOrBuild('b1', 'empty')).toBeNull();
});

test('the stock list keeps what can be counted apart from what is cooked', async () => {
  const row = (productId: string, more: Partial<InventoryRow>) => ({ productId, ...more }) as InventoryRow;
  const rows = [
    row('softdrink', { itemKind: 'menu_item', inventoryPolicy: 'direct' }),
    row('adobo', { itemKind: 'menu_item', inventoryPolicy: 'recipe' }),
    row('free water', { itemKind: 'menu_item', inventoryPolicy: 'none' }),
    row('sauce', { itemKind: 'stock_item', inventoryPolicy: 'recipe' }),
    row('pork', { itemKind: 'stock_item' }),
  ];
  page.mockResolvedValue({ rows, nextCursor: null });
  // Both start before either has finished, and must share a single page read.
  const [[all, supplies]] = await Promise.all([
    stock.prewarm('b1', 'main'),
    stock.loadOrBuild('b1', 'main', 'all'),
  ]);
  expect(page).toHaveBeenCalledTimes(1);
  expect(all).toHaveLength(5);
  // The policy decides, not the kind: sauce is a stock item but made by recipe, so it is left out,
  // while pork without any policy stays.
  expect(supplies.map(({ productId }) => productId)).toEqual(['softdrink', 'pork']);
  expect(stock.peek('b1', 'main', 'supplies')).toEqual(supplies);
});
