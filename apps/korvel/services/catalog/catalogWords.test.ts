/*
 * Checks the word index of the catalogue against a real store. The first test asks the same
 * questions before and after `bringInWords` and again after goods were changed, since answers must
 * not depend on whether the words are in yet. The second compares the rows of catalog_items with
 * those of products after every kind of edit that the list shows.
 */
import { categories, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { countLocalProducts, pageLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { bringInWords, findPlaces } from '@/apps/korvel/offline/catalog/catalogWords';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import { createProduct, createVariant, updateProduct } from '@/apps/korvel/services/catalog/goodsWrites';

const scope = { businessId: 'shop', branchId: 'main' };
/**
 * Creates a product with just enough fields; `more` comes last and so overrides the defaults.
 */
const add = (name: string, more = {}) =>
  createProduct({ ...scope, name, categoryId: '', unit: 'pc', sellingPrice: 10, ...more });

test('goods are found by their words before those are brought in, after it, and as they were changed since', async () => {
  const [drinks] = await categories.save([
    { ...scope, id: 'drinks', name: 'Inumin', sortOrder: 1, status: 'active', updatedAt: '' },
  ]);
  const { id: soap } = await add('Piña Soap', { barcode: '4801234567890' });
  const { id: shirt } = await add('Shirt');
  await createVariant({ ...scope, productId: shirt, name: 'Large', sellingPrice: 15 });
  const { id: cola } = await add('Cola', { categoryId: drinks?.id });
  // Each query covers another way to be found: without accents and capitals, by the last digits of
  // a barcode, by variant and product name in either order, and by the name of the category. The
  // last one must find nothing.
  const expected = {
    'pina soap': ['Piña Soap'],
    '567890': ['Piña Soap'],
    'large shirt': ['Shirt Large'],
    inumin: ['Cola'],
    'inumin cola': ['Cola'],
    soup: [],
  };
  // The count comes from a separate function, so each search also checks that it agrees with the
  // page.
  const found = async (query: string) => {
    const { records } = await pageLocalProducts({ ...scope, query });
    expect(await countLocalProducts({ ...scope, query })).toBe(records.length);
    return records.map(({ name }) => name);
  };
  const findAll = async () => {
    // The query stands on both sides of the comparison so that a failure shows which one it was.
    for (const [query, names] of Object.entries(expected))
      expect([query, await found(query)]).toEqual([query, names]);
  };
  await findAll();
  await bringInWords();
  await findAll();
  // Only what may hold the word is looked at.
  expect(JSON.parse((await findPlaces('shop', ['soap'])) ?? '')).toHaveLength(1);

  // Changes goods whose words are already in: the old name and the removed product must vanish at
  // once, and the new name must be found, before the words are brought in again.
  await updateProduct(scope, soap, { name: 'Papaya Soup' });
  await products.remove(scope, [cola]);
  const changed = [await found('soap'), await found('papaya'), await found('cola')];
  expect(changed).toEqual([[], ['Papaya Soup'], []]);
  // Bringing in the changed words must leave the answers exactly as they were.
  await bringInWords();
  expect([await found('soap'), await found('papaya'), await found('cola')]).toEqual(changed);
});

test('a new price leaves the list of goods as it stands, and whatever the list shows of a product is renewed', async () => {
  const { id } = await add('Soap', { costPrice: 8 });
  // The columns that both tables are expected to hold with equal values. The selling price is not
  // among them.
  const columns =
    'status, name_form, category_id, sku, barcode, item_kind, inventory_policy, search_text, photo, marks';
  // The extra column is appended to the SQL as it stands, so it has to bring its own leading
  // comma.
  const rowsOf = (table: string, column = '') =>
    readRows<{ place?: number }>(`SELECT ${columns} ${column} FROM ${table} WHERE id = ?`, [id]);
  const placeNow = async () => (await rowsOf('catalog_items', ', rowid AS place'))[0]?.place;
  await bringInWords();
  const place = await placeNow();
  await updateProduct(scope, id, { sellingPrice: 12 });
  // A price edit must queue no words to bring in, and the row must keep its rowid.
  expect(await readRows('SELECT * FROM catalog_new_words', [])).toEqual([]);
  expect(await placeNow()).toBe(place);

  // The edits build on one another, as all go to the same product; archiving comes last.
  const changes: Parameters<typeof updateProduct>[2][] = [
    { name: 'Bath soap' },
    { brand: 'Safe' },
    { categoryId: 'care' },
    { sku: 'S-1' },
    { barcode: '4801' },
    { costPrice: 0 },
    { thumbnailUri: 'data:,', photoStatus: 'approved' },
    { inventoryPolicy: 'none' },
    { itemKind: 'service' },
    { status: 'archived' },
  ];
  for (const change of changes) {
    const before = await rowsOf('products');
    await updateProduct(scope, id, change);
    const now = await rowsOf('products');
    // Makes sure that the edit altered a compared column at all; otherwise the next check would
    // pass without proving anything.
    expect([change, now]).not.toEqual([change, before]);
    expect([change, await rowsOf('catalog_items')]).toEqual([change, now]);
  }
});
