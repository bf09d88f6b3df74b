import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { levelsOf, recordStock, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { createProduct, createVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import {
  blankProduct,
  type ProductEditorValue,
  toEditorValue,
} from '@/apps/korvel/services/catalog/productEditorValue';
import { validateProductEditorValue } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { bulkUpdateProducts } from './bulkUpdateProducts';
import { saveProduct } from './saveProduct';
import { storeLowStockAlerts } from './stockCommands';

const scope = { businessId: 'shop', branchId: 'main' };
const alert = { mode: 'fixed_quantity', value: 10 } as const;
const add = (unit: string, more = {}) =>
  createProduct({ ...scope, name: 'Rice', categoryId: '', unit, sellingPrice: 60, ...more });
const stockOf = async (productId: string) => {
  const [level] = await levelsOf(scope, [{ productId }]);
  return [level?.quantity, level?.cost?.unit];
};

async function change(product: Awaited<ReturnType<typeof add>>, changed: Partial<ProductEditorValue>) {
  const values = { ...toEditorValue(product), ...changed };
  const result = validateProductEditorValue(values, { requireCategory: false });
  if (!result.valid) throw new Error(result.message);
  return saveProduct(scope, { product, alert }, result.value, { ...blankProduct, ...values });
}

beforeEach(() => enterWorkplace({ ...scope, userId: 'nena', role: 'owner' }));

test.each([
  ['kg', 2, { unit: 'g' }, {}, [2000, 0.09]],
  ['kg', 0, { unit: 'g' }, {}, [0, 0.09]],
  ['kg', -0.5, { unit: 'g' }, {}, [-500, 0.09]],
  [
    'pcs',
    18,
    { unit: 'Box' },
    { purchasePackName: 'box', purchasePackQuantity: 12, purchasePackCost: 1080 },
    [1.5, 1080],
  ],
  [
    'box',
    2,
    { unit: 'pcs', purchasePackName: 'box', purchasePackQuantity: '12', purchasePackCost: '90' },
    {},
    [24, 7.5],
  ],
  ['pcs', 3, { unit: 'piece' }, {}, [3, 90]],
  ['sack', 2, { unit: 'kg', countedStock: '90' }, {}, [90, 2]],
])('%s: %d are worth the same with %p', async (unit, quantity, changed, more, expected) => {
  const product = await add(unit, more);
  const item = { ...scope, productId: product.id };
  await recordStock([{ ...item, type: 'purchase', quantityDelta: 5, unitCost: 90 }]);
  await recordStock([{ ...item, type: 'sale', quantityDelta: quantity - 5 }]);
  expect((await change(product, changed)).unit).toBe(changed.unit);
  expect(await stockOf(product.id)).toEqual(expected);
});

test.each([
  ['pcs', { unit: 'box' }, { purchasePackName: 'box', purchasePackQuantity: 24, purchasePackCost: 480 }, 480],
  ['box', { unit: 'pcs', costPrice: '21' }, { wholesaleTiers: [] }, 21],
  ['sack', { unit: 'kg' }, {}, 0.4],
])('a %s that costs ₱20 on the list, with %p', async (unit, changed, more, expected) => {
  const product = await add(unit, { costPrice: 20, ...more });
  await recordStock([{ ...scope, productId: product.id, type: 'initial_stock', quantityDelta: 2 }]);
  expect((await change(product, { countedStock: '100', ...changed })).costPrice).toBe(expected);
});

test('a size costs in the new unit what it did in the old one', async () => {
  const product = await add('kg', { costPrice: 50 });
  const { id } = await createVariant({
    ...scope,
    productId: product.id,
    name: 'Red',
    sellingPrice: 90,
    costPrice: 80,
  });
  await change(product, { unit: 'g' });
  expect(await inventoryRepository.get(scope, id)).toMatchObject({ unit: 'g', costPrice: 0.08 });
});

test('a size keeps its cost where there was nothing to count the new unit by', async () => {
  const product = await add('sack');
  const { id } = await createVariant({
    ...scope,
    productId: product.id,
    name: 'Red',
    sellingPrice: 90,
    costPrice: 80,
  });
  await recordStock([{ ...scope, productId: product.id, type: 'initial_stock', quantityDelta: 2 }]);
  await change(product, { unit: 'kg', countedStock: '0' });
  expect(await inventoryRepository.get(scope, id)).toMatchObject({ unit: 'kg', costPrice: 80 });
});

test('batches keep their dates, and what does not convert stays as it is until somebody has counted it', async () => {
  const product = await add('kg');
  const item = { ...scope, productId: product.id };
  const details = {
    expiryDate: '2031-01-01',
    source: 'opening',
    receivedAt: '2026-01-01',
    sellingPrice: 50,
  } as const;
  await recordStock([
    { ...item, type: 'purchase', quantityDelta: 3, lots: [{ lotId: 'old', quantityDelta: 2, details }] },
  ]);
  await expect(change(product, { unit: 'sack' })).rejects.toThrow('Count the stock');
  await expect(bulkUpdateProducts(scope, [product.id], { unit: 'sack' })).rejects.toMatchObject({
    errors: { setQuantity: expect.stringContaining('Count the stock') },
  });
  expect([await stockOf(product.id), (await products.get(scope, product.id))?.unit]).toEqual([
    [3, undefined],
    'kg',
  ]);

  await bulkUpdateProducts(scope, [product.id], { unit: 'g', addQuantity: 500 });
  const [level] = await levelsOf(scope, [item]);
  expect(level).toMatchObject({
    quantity: 3500,
    lots: { old: { quantity: 2000, expiryDate: '2031-01-01', sellingPrice: 0.05 } },
  });
  // A till that tells later of what it sold before is in these counts: the newest says what there is.
  const counts = await stockMovements.find(scope, { where: "type = 'stock_count'", order: 'created_at' });
  expect(counts.map(({ counted }) => counted).sort()).toEqual([0, 3000]);
});

test('goods that are a service from now on are not counted in services, and are counted once they are goods again', async () => {
  const product = await add('pcs');
  await recordStock([{ ...scope, productId: product.id, type: 'initial_stock', quantityDelta: 3 }]);
  const service = await change(product, { itemKind: 'service', inventoryPolicy: 'none', unit: 'service' });
  expect(service).toMatchObject({ itemKind: 'service', unit: 'service' });
  const goods = { itemKind: 'stock_item', inventoryPolicy: 'direct', unit: 'box' } as const;
  await expect(change(service, goods)).rejects.toThrow('Count the stock');
  await change(service, { ...goods, countedStock: '2' });
  expect(await stockOf(product.id)).toEqual([2, undefined]);
});

test('alerts and pack sizes go with the unit: a sack that is low from 2 kg on is low from 2,000 g on', async () => {
  const product = await add('kg', {
    purchasePackName: 'sack',
    purchasePackQuantity: 25,
    purchasePackCost: 1500,
  });
  const item = { ...scope, productId: product.id };
  await storeLowStockAlerts([{ ...scope, id: product.id, mode: 'fixed_quantity', value: 2 }]);
  await recordStock([{ ...item, type: 'purchase', quantityDelta: 5, unitCost: 60 }]);
  await recordStock([{ ...item, type: 'sale', quantityDelta: -4 }]);
  const changed = await change(product, { unit: 'g' });
  expect(changed.purchasePackQuantity).toBe(25_000);
  const stored = async () => (await inventoryRepository.get(scope, product.id)) ?? {};
  expect(await stored()).toMatchObject({ currentStock: 1000, lowStockThreshold: 2000, status: 'low_stock' });
  await storeLowStockAlerts([{ ...scope, id: product.id, mode: 'percentage', value: 10 }]);
  expect(await stored()).toMatchObject({ lowStockThreshold: 500, status: 'normal' });
  await change(changed, { unit: 'kg' });
  expect(await stored()).toMatchObject({ currentStock: 1, lowStockThreshold: 1, status: 'low_stock' });
});

test('a count of one size is none of the others, when all change their unit', async () => {
  const product = await add('pcs');
  const size = { ...scope, productId: product.id };
  const large = await createVariant({ ...size, name: 'Large', sellingPrice: 90 });
  await recordStock([{ ...size, type: 'purchase', quantityDelta: 10 }]);
  await expect(bulkUpdateProducts(scope, [large.id], { unit: 'cup', setQuantity: 5 })).rejects.toThrow(
    'Count the stock',
  );
  expect(await stockOf(product.id)).toEqual([10, undefined]);
});
