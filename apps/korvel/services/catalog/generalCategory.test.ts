/*
 * Tests the repair of a branch's general category against a real mix of products: some without a
 * usable category, some that must stay where they are. A second run then has to leave the stored
 * categories as they were.
 */
import { categories, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import { createCategory, updateCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { createProductsBatch } from '@/apps/korvel/services/catalog/goodsWrites';
import { ensureGeneralCategory, generalCategoryId } from './generalCategory';

const shop = { businessId: 'shop', branchId: 'main' };

test('what has no category of the branch goes into the general one, and nothing is written when all is well', async () => {
  const add = async (name: string, more = {}) => (await createCategory({ ...shop, name, ...more })).id;
  const ofAll = await add('For all', { branchId: undefined });
  const drinks = await add('Drinks');
  const old = await add('Old');
  await updateCategory(shop, old, { status: 'archived' });
  const elsewhere = await add('Elsewhere', { branchId: 'market' });
  const twin = await add(' general category');
  const general = generalCategoryId(shop);
  // Pairs of the category a product starts with and the one it must end with. The first four move,
  // hence the count of 4 below; an unknown id stays, as its category may yet arrive.
  const places = [
    ['', general],
    [old, general],
    [elsewhere, general],
    [twin, general],
    [drinks, drinks],
    [ofAll, ofAll],
    ['on its way from the cloud', 'on its way from the cloud'],
  ];
  await createProductsBatch(
    places.map(([categoryId = ''], index) => ({
      ...shop,
      categoryId,
      name: `${index}`,
      unit: 'pcs',
      sellingPrice: 1,
    })),
  );
  expect(await ensureGeneralCategory(shop)).toMatchObject({
    category: { id: general },
    migratedProductCount: 4,
  });
  // The names are the indexes 0 to 6, so ordering by name brings the products back in the order of
  // the pairs.
  const kept = await products.find(shop, { order: 'name_form' });
  expect(kept.map(({ categoryId }) => categoryId)).toEqual(places.map(([, now]) => now));
  expect((await listLocalCategories(shop)).map(({ name }) => name)).toEqual([
    'General Category',
    'Drinks',
    'For all',
  ]);
  const before = await categories.find(shop);
  await ensureGeneralCategory(shop);
  expect(await categories.find(shop)).toEqual(before);
});
