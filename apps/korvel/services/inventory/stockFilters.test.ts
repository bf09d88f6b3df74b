import {
  type InventoryFilter,
  inventoryRepository as inventory,
} from '@/apps/korvel/offline/inventory/inventoryRepository';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { createProduct, createVariant, updateProduct } from '@/apps/korvel/services/catalog/goodsWrites';

const scope = { businessId: 'shop', branchId: 'main' };
const add = (name: string, more = {}) =>
  createProduct({ ...scope, name, categoryId: '', unit: 'pcs', sellingPrice: 10, ...more });

/** Adds goods that each lack something else; the sizes of the shirt take from it what they leave open. */
async function fillShelf() {
  const soap = await add('Soap', { costPrice: 7, barcode: '4801' });
  const none = { counted: 0, countedAt: new Date().toISOString(), quantityDelta: 0 };
  await recordStock([{ ...scope, productId: soap.id, type: 'stock_count', ...none }]);
  await add('Rice', { costPrice: 40, unit: 'KG' });
  await add('Wire', { sellingPrice: 0, unit: 'roll', tracksMeters: true, barcode: '4803' });
  const { id: productId } = await add('Shirt', { costPrice: 90, barcode: '4804' });
  await createVariant({ ...scope, productId, name: 'Large', sellingPrice: 150 });
  await createVariant({
    ...scope,
    productId,
    name: 'Small',
    sellingPrice: 0,
    costPrice: 80,
    barcode: '4806',
  });
  await recordStock([{ ...scope, productId, type: 'purchase', quantityDelta: 50 }]);
}

test.each<[Partial<InventoryFilter>, string[]]>([
  [{ cost: 'without' }, ['Wire']],
  [{ inventoryStatus: 'in_stock' }, ['Shirt']],
  [{ inventoryStatus: 'out_of_stock' }, ['Soap']],
  [{ inventoryStatus: 'not_counted' }, ['Rice', 'Shirt Large', 'Shirt Small', 'Wire']],
  [{ inventoryStatus: 'out_of_stock', kind: 'services' }, []],
  [{ price: 'without' }, ['Shirt Small', 'Wire']],
  [{ price: 'without', cost: 'with' }, ['Shirt Small']],
  [{ barcode: 'without' }, ['Rice', 'Shirt Large']],
  [{ barcode: 'with', cost: 'with', inventoryStatus: 'in_stock' }, ['Shirt']],
  [{ barcode: 'with', query: 'shirt' }, ['Shirt', 'Shirt Small']],
  [{ soldBy: 'weight' }, ['Rice']],
  [{ soldBy: 'length' }, ['Wire']],
  [{ soldBy: 'quantity', price: 'with', barcode: 'with' }, ['Shirt', 'Soap']],
])('%p finds %p, and as many are counted and ticked', async (filter, names) => {
  await fillShelf();
  const { records } = await inventory.page({ ...scope, ...filter });
  expect(records.map(({ name }) => name)).toEqual(names);
  expect(await inventory.count({ ...scope, ...filter })).toBe(names.length);
  expect((await inventory.ids({ ...scope, ...filter })).sort()).toEqual(records.map(({ id }) => id).sort());
});

test('who looks for what has no cost finds the work that a store sells, until somebody has typed one', async () => {
  const work = { itemKind: 'service', inventoryPolicy: 'none' } as const;
  await add('Load', work);
  const { id } = await add('Photocopy', work);
  await add('Soap');
  const found = async () => {
    const { records } = await inventory.page({ ...scope, kind: 'priced', cost: 'without' });
    return records.map(({ name }) => name);
  };
  expect(await found()).toEqual(['Load', 'Photocopy', 'Soap']);
  await updateProduct(scope, id, { costPrice: 0 });
  expect(await found()).toEqual(['Load', 'Soap']);
});

test('goods have a cost as soon as a delivery has said it', async () => {
  await add('Candle', { costPrice: 3 });
  const { id: productId } = await add('Soap');
  await add('Matches');
  await recordStock([{ ...scope, productId, type: 'purchase', quantityDelta: 50, unitCost: 7 }]);
  const named = async (cost: 'with' | 'without') =>
    (await inventory.page({ ...scope, cost })).records.map(({ name }) => name);
  expect([await named('with'), await named('without')]).toEqual([['Candle', 'Soap'], ['Matches']]);
});

test('a product is found by what it has got since', async () => {
  const { id } = await add('Soap');
  await updateProduct(scope, id, { costPrice: 7 });
  expect(await inventory.count({ ...scope, cost: 'without' })).toBe(0);
  expect(await inventory.count({ ...scope, barcode: 'without' })).toBe(1);
});

test('what a salon uses up is low, and out, like what it sells', async () => {
  const { id } = await add('Toner', { inventoryPolicy: 'optional_consumables', sellingPrice: 0 });
  const statusAfter = async (quantityDelta: number) => {
    await recordStock([{ ...scope, productId: id, type: 'purchase', quantityDelta }]);
    return (await inventory.get(scope, id))?.status;
  };
  expect([await statusAfter(50), await statusAfter(-48), await statusAfter(-2)]).toEqual([
    'normal',
    'low_stock',
    'out_of_stock',
  ]);
});
