/*
 * Runs the writes of the catalogue against the local store and reads the outcome back through
 * search, code lookup, the audit trail and the notices. Most cases create goods in one branch,
 * change them by a service call and check what other readers then see. Two of them store or
 * compare records directly, to get states that the services refuse or to count what was saved. A
 * second branch, "market", shows where the limits of a scope lie.
 */
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import {
  countLocalProducts,
  findLocalProductsByCode,
  getLocalProductsByIds,
  listFilledCategories,
  listLocalCategories,
  pageLocalProducts,
  searchLocalProducts,
} from '@/apps/korvel/offline/catalog/catalogSearch';
import { DEFAULT_REMINDER_PREFERENCES } from '@/apps/korvel/offline/notifications/notificationStores';
import { updateInventoryCatalogItemsBatch } from '@/apps/korvel/services/catalog/catalogBatches';
import {
  permanentlyDeleteBranchCatalog,
  permanentlyDeleteCatalogItems,
} from '@/apps/korvel/services/catalog/catalogDeletes';
import { createCategory, updateCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import {
  createProduct,
  createProductsBatch,
  createVariant,
  updateProduct,
} from '@/apps/korvel/services/catalog/goodsWrites';
import { newUuid } from '@/platform/values/newUuid';
import { catalogNotices } from './catalogNotices';
import type { ProductInput } from './goodsWrites';

const shop = { businessId: 'shop', branchId: 'main' };
/**
 * A valid input with a price of 10 and neither category nor codes; a test overrides just the
 * fields it is about.
 */
const product = (name: string, more: Partial<ProductInput> = {}): ProductInput => ({
  ...shop,
  categoryId: '',
  name,
  sellingPrice: 10,
  unit: 'pcs',
  ...more,
});
const search = async (query: string) =>
  (await searchLocalProducts({ ...shop, query })).map(({ name }) => name);

test('a product is found by parts of its words, its codes and its category, the closest first', async () => {
  const drinks = await createCategory({ ...shop, name: 'Inumin' });
  const juice = await createProduct(
    product('Piña Juice', { categoryId: drinks.id, brand: 'Sunny Farm', sku: 'sf juice', barcode: '480123' }),
  );
  // The variant has no brand, codes or category of its own, yet the searches below must find it
  // through those of its product.
  await createVariant({ ...shop, productId: juice.id, name: '1.5L', sellingPrice: 60 });
  await createProductsBatch([product('Dried pineapple'), product('Pin, 12 pcs'), product('Lapis')]);
  const both = ['Piña Juice', 'Piña Juice 1.5L'];
  // The whole word "Pin" comes first, then names that begin with it once the accent of "Piña" is
  // ignored, then a match in a later word. "Lapis" has no "pin" and stays out.
  expect(await search('pin')).toEqual(['Pin, 12 pcs', ...both, 'Dried pineapple']);
  // The words may come from different fields: "jui" from the name, "farm" from the brand. "8012"
  // lies in the middle of the barcode 480123, and the hyphen of "SF-JUICE" equals the space in the
  // stored SKU.
  for (const text of ['jui farm', 'INUMIN', 'SF-JUICE', '8012']) expect(await search(text)).toEqual(both);
  expect(await search('50%')).toEqual([]);
  // Four items match, so the first page holds three and the second the last one. Joined, they must
  // give the same order as the search without pages.
  const { records, next } = await pageLocalProducts({ ...shop, query: 'pin' }, { limit: 3 });
  const rest = await pageLocalProducts({ ...shop, query: 'pin' }, { after: next, limit: 3 });
  expect([...records, ...rest.records].map(({ name }) => name)).toEqual(await search('pin'));
  expect(rest.next).toBeNull();
});

test('an item follows its product, its variant and its category, whoever changes them', async () => {
  const drinks = await createCategory({ ...shop, name: 'Drinks' });
  const soda = await createProduct(product('Soda', { categoryId: drinks.id, costPrice: 8, barcode: '77' }));
  const large = await createVariant({ ...shop, productId: soda.id, name: '1.5L', sellingPrice: 70 });
  // Both prices are given as undefined, with different results: the cost is cleared, while the
  // selling price, which a product cannot be without, stays at 10.
  await updateProduct(shop, soda.id, { name: 'Cola', costPrice: undefined, sellingPrice: undefined });
  await updateCategory(shop, drinks.id, { name: 'Softdrinks' });
  const items = () => getLocalProductsByIds(shop, [soda.id]);
  // The variant's name is put together anew from the changed product name, and it shows the
  // product's barcode 77 because it has none itself.
  expect(await items()).toMatchObject([
    { id: soda.id, name: 'Cola', sellingPrice: 10, categoryName: 'Softdrinks' },
    { id: large.id, name: 'Cola 1.5L', sellingPrice: 70, size: '1.5L', barcode: '77', variantId: large.id },
  ]);
  expect((await items())[0]?.costPrice).toBeUndefined();
  await updateProduct(shop, soda.id, { status: 'archived' });
  expect(await search('cola')).toEqual([]);
  // No variant is named, yet one is deleted: variants go with their product.
  expect(await permanentlyDeleteCatalogItems({ ...shop, productIds: [soda.id], variantIds: [] })).toEqual({
    deletedProducts: 1,
    deletedVariants: 1,
  });
  expect(await items()).toEqual([]);
});

test.each([
  ['048001', '48001'],
  ['48001', '048001'],
  ['sf juice', 'SF-JUICE'],
])('a product with the code %p is found by a scan of %p', async (stored, scanned) => {
  // Codes that begin with a digit are stored as barcodes, the others as SKUs. The milk's 480010
  // begins with 48001 too, so a lookup by prefix would wrongly find it.
  const code = /^\d/.test(stored) ? { barcode: stored } : { sku: stored };
  await createProductsBatch([product('Juice', code), product('Milk', { barcode: '480010' })]);
  const found = await findLocalProductsByCode(shop, scanned);
  expect(found.map(({ name }) => name)).toEqual(['Juice']);
});

test('a code belongs to one product or variant of a branch, archived ones included', async () => {
  // Archiving does not free a code: this soap keeps both of its own through the whole test.
  const soap = await createProduct(product('Soap', { sku: 'abc 1', barcode: '480' }));
  await updateProduct(shop, soap.id, { status: 'archived' });
  const taken = 'SKU ABC-1 already belongs to another product or variant in this branch.';
  await expect(createProduct(product('Bar', { sku: 'ABC-1' }))).rejects.toThrow(taken);
  await expect(
    createVariant({ ...shop, productId: soap.id, name: 'Big', sellingPrice: 1, barcode: '480' }),
  ).rejects.toThrow('Barcode 480 already belongs');
  // Neither twin is in the store yet, so the clash has to be found within the batch. The count of
  // 1 below, the soap alone, shows that no half of it was saved.
  const twins = [product('Left', { barcode: '55' }), product('Right', { barcode: '55' })];
  await expect(createProductsBatch(twins)).rejects.toThrow('Barcode 55 already belongs');
  expect(await products.count(shop)).toBe(1);
  await createProduct(product('Soap', { sku: 'ABC-1', branchId: 'market' }));

  // Two devices gave the same code while they were apart.
  const [twin = soap] = await products.save([{ ...soap, id: newUuid(), name: 'Twin', status: 'active' }]);
  // The twin already shares both codes with the soap. Changing its price must still work, as an
  // update checks the codes that are new to the record.
  expect((await updateProduct(shop, twin.id, { sellingPrice: 12 })).sellingPrice).toBe(12);
  // "abc_1 " is the same SKU in another spelling and so not new. The barcode is cleared here,
  // which makes 480 a new code in the next step, and that one is refused.
  await expect(updateProduct(shop, twin.id, { sku: 'abc_1 ', barcode: '' })).resolves.toBeDefined();
  await expect(updateProduct(shop, twin.id, { barcode: '480' })).rejects.toThrow('Barcode 480');
});

test('a product without a SKU gets a readable one that nobody has', async () => {
  const add = () => createProduct(product('Corned Beef 150g'), { generateSkuIfMissing: true });
  // Both are started at once, and either may come first, hence the sorting. The second has to see
  // the SKU of the first to get the number 02.
  const both = await Promise.all([add(), add()]);
  expect(both.map(({ sku }) => sku).sort()).toEqual(['ITEM-CORNED-BEEF-PCS', 'ITEM-CORNED-BEEF-PCS-02']);
});

test('a transfer makes its product once', async () => {
  const receivingProductId = newUuid();
  const receive = (more?: Partial<ProductInput>) =>
    createProduct(product('Rice', { source: 'system', ...more }), { receivingProductId });
  const first = await receive();
  expect(await receive()).toEqual(first);
  // The id is already taken by a product of the main branch, so another branch gets an error and
  // not that product.
  await expect(receive({ branchId: 'market' })).rejects.toThrow('belongs to another scope');
  // Refused before any lookup, because an id may be prescribed by the system alone.
  await expect(receive({ source: 'manual' })).rejects.toThrow('Invalid receiving product identity.');
});

test('the trail tells what a change has changed, and of a long list once', async () => {
  const many = Array.from({ length: 320 }, (_, index) => product(`Item ${index}`));
  const [first] = await createProductsBatch(many);
  // The product has no wholesale price. Creating it would drop such a minimum, but an update keeps
  // the 6 and the trail reports it.
  await updateProduct(shop, first?.id ?? '', {
    sellingPrice: 12.5,
    wholesaleMinQuantity: 6,
    updatedBy: 'ana',
  });
  const told = await auditEvents.find(shop, { order: 'created_at' });
  expect(told.map(({ summary, about }) => [summary, about])).toEqual([
    ['Product Added', '320 products'],
    ['Product Edited', 'Item 0 · Selling price: ₱10.00 → ₱12.50 · Wholesale minimum quantity: — → 6'],
  ]);
  expect(told.at(-1)?.actor.id).toBe('ana');
});

test('who changed a price stands in the trail, also where a whole shop got new ones', async () => {
  const made = await createProductsBatch(Array.from({ length: 420 }, (_, index) => product(`Item ${index}`)));
  await updateInventoryCatalogItemsBatch(
    made.map(({ id: productId }) => ({ ...shop, productId, sellingPrice: 12, updatedBy: 'ana' })),
  );
  const edits = await auditEvents.find(shop, { where: "instr(search, 'edited') > 0" });
  // 420 edits must share a few entries instead of filling the trail with one each, and still the
  // last item can be found with its old and new price.
  expect(edits.length).toBeLessThan(20);
  const [found] = edits.filter(({ about }) => about?.includes('Item 419 · '));
  expect(found).toMatchObject({ actor: { id: 'ana' }, changedFields: ['sellingPrice'] });
  expect(found?.about).toContain('Item 419 · Selling price: ₱10.00 → ₱12.00');
  const [notice] = await catalogNotices.list(shop, DEFAULT_REMINDER_PREFERENCES);
  expect(notice?.title).toBe('420 prices changed');
});

test('the trail names goods that were deleted for good', async () => {
  const made = await createProductsBatch(['Bigas', 'Asukal', 'Asin'].map((name) => product(name)));
  // One product is deleted alone and two together, since the trail words them differently: a name
  // by itself, or a count followed by the names.
  const [first = '', ...others] = made.map(({ id }) => id);
  await permanentlyDeleteCatalogItems({ ...shop, productIds: [first], variantIds: [] });
  await permanentlyDeleteCatalogItems({ ...shop, productIds: others, variantIds: [] });
  const told = await auditEvents.find(shop, { where: "instr(search, 'deleted') > 0", order: 'created_at' });
  expect(told.map(({ about }) => about)).toEqual(['Bigas', '2 products · Asin, Asukal']);
});

test('edits of the stock table reach the product for what its variants share', async () => {
  const rice = await createProduct(product('Rice'));
  const sack = await createVariant({ ...shop, productId: rice.id, name: '50kg', sellingPrice: 2500 });
  const edit = { ...shop, productId: rice.id };
  // The unit comes with the variant's line but belongs to the product, so both items end up with
  // "sack". The unknown product is passed over without an error and is missing from the counts.
  const matched = await updateInventoryCatalogItemsBatch([
    { ...edit, sellingPrice: 52 },
    { ...edit, variantId: sack.id, sellingPrice: 2600, unit: 'sack' },
    { ...edit, productId: 'gone', sellingPrice: 1 },
  ]);
  expect(matched).toEqual({ matchedProducts: 1, matchedVariants: 1 });
  const items = await getLocalProductsByIds(shop, [rice.id]);
  expect(items.map(({ sellingPrice, unit }) => [sellingPrice, unit])).toEqual([
    [52, 'sack'],
    [2600, 'sack'],
  ]);
});

test('the till offers no category in which there is nothing to sell', async () => {
  const [full, old] = [
    await createCategory({ ...shop, name: 'Full' }),
    await createCategory({ ...shop, name: 'Old' }),
  ];
  await createCategory({ ...shop, name: 'Empty' });
  await createProduct(product('Rice', { categoryId: full.id }));
  const { id } = await createProduct(product('Dial-up card', { categoryId: old.id }));
  // With its one product archived, "Old" counts as empty.
  await updateProduct(shop, id, { status: 'archived' });
  const supplies = await createCategory({ ...shop, name: 'Supplies' });
  await createProduct(product('Napkins', { categoryId: supplies.id, sellingPrice: 0 }));
  const { id: categoryId } = await createCategory({ ...shop, name: 'Never sold' });
  // Consumables without a price are not for sale, so their category is missing from both lists.
  // The napkins, also at 0, are ordinary stock and drop out just where a price is asked for.
  const usedUp = { sellingPrice: 0, inventoryPolicy: 'optional_consumables' } as const;
  await createProduct(product('Hair dye', { categoryId, ...usedUp }));
  const namesOf = async (isPriced: boolean) =>
    (await listFilledCategories(shop, { isPriced })).map(({ name }) => name);
  expect([await namesOf(false), await namesOf(true)]).toEqual([['Full', 'Supplies'], ['Full']]);
});

test('deleting what a branch sells leaves the other branches theirs, and the categories of all', async () => {
  // Made without a branch, so it belongs to all of them and must outlast the deletion of one
  // branch's catalogue.
  await createCategory({ businessId: 'shop', name: 'For all' });
  await createCategory({ ...shop, name: 'Own' });
  await createProductsBatch([product('Here'), product('There', { branchId: 'market' })]);
  expect(await permanentlyDeleteBranchCatalog(shop)).toMatchObject({
    deletedProducts: 1,
    deletedCategories: 1,
  });
  expect((await listLocalCategories(shop)).map(({ name }) => name)).toEqual(['For all']);
  expect(await countLocalProducts({ ...shop, branchId: 'market' })).toBe(1);
});
