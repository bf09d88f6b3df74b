import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { inventoryRepository as inventory } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { recordStock, stockLevels, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { createProduct, createVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { setInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { deleteGoods, resetInventory } from './deleteGoods';
import { createTransfer } from './transfers/createTransfer';
import { receiveTransfer } from './transfers/receivingSteps';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
const main = { businessId: 'shop', branchId: 'main' };
const other = { businessId: 'shop', branchId: 'other' };

async function stocked(scope: typeof main, name: string) {
  const { id } = await createProduct({
    ...scope,
    name,
    categoryId: '',
    unit: 'pcs',
    sellingPrice: 10,
  });
  await recordStock([{ ...scope, productId: id, type: 'purchase', quantityDelta: 5 }]);
  return id;
}
const names = async (scope: typeof main) => (await inventory.page(scope)).records.map(({ name }) => name);

beforeEach(() => enterWorkplace(session));

test('deleted goods are gone with their sizes and their stock, and with nothing else', async () => {
  const cola = await stocked(main, 'Cola');
  await stocked(main, 'Soap');
  const size = { ...main, productId: cola, sellingPrice: 70 };
  const [small, large] = [
    await createVariant({ ...size, name: 'Small' }),
    await createVariant({ ...size, name: 'Large' }),
  ];
  await recordStock([{ ...main, productId: cola, variantId: large.id, type: 'purchase', quantityDelta: 2 }]);
  expect(await deleteGoods(main, [{ productId: cola, variantId: small.id }])).toEqual({
    products: 0,
    variants: 1,
  });
  expect(await names(main)).toEqual(['Cola', 'Cola Large', 'Soap']);
  expect(await deleteGoods(main, [{ productId: cola }])).toEqual({ products: 1, variants: 1 });
  expect(await names(main)).toEqual(['Soap']);
  expect([await stockLevels.count(main), await stockMovements.count(main)]).toEqual([1, 1]);
});

test('goods on their way are deleted in neither branch before they have arrived', async () => {
  const theirs = await stocked(other, 'Cola');
  await stocked(main, 'Cola');
  const [item] = await searchLocalProducts(main);
  if (!item) throw new Error('No item.');
  const between = { sourceBranchId: main.branchId, targetBranchId: other.branchId };
  await branchService.seedCachedBranches(
    'shop',
    [main, other].map(({ branchId: id }) => ({ id, branchName: id, status: 'active' }) as BranchRecord),
  );
  await setInventoryResetPin('2468');
  const { id } = await createTransfer({ kind: 'transfer', ...between, lines: [{ item, quantity: 2 }] });
  const ofBoth = [
    [main, item.productId],
    [other, theirs],
  ] as const;
  for (const [scope, productId] of ofBoth) {
    await expect(deleteGoods(scope, [{ productId }])).rejects.toThrow('On their way');
    await expect(resetInventory(scope, { resetPin: '2468' })).rejects.toThrow('On their way');
  }
  await receiveTransfer(id);
  await deleteGoods(main, [{ productId: item.productId }]);
  await resetInventory(other, { resetPin: '2468' });
  expect([await names(main), await names(other)]).toEqual([[], []]);
});

test('a deletion that breaks off has deleted nothing', async () => {
  const ids = [await stocked(main, 'Cola'), await stocked(main, 'Soap')];
  const breakOff = () => {
    throw new Error('The battery is empty.');
  };
  await expect(
    deleteGoods(
      main,
      ids.map((productId) => ({ productId })),
      breakOff,
    ),
  ).rejects.toThrow('battery');
  expect(await names(main)).toEqual(['Cola', 'Soap']);
  expect(await stockMovements.count(main)).toBe(2);
});

test('only its own PIN empties a branch, and only that one', async () => {
  await stocked(main, 'Soap');
  await stocked(other, 'Rice');
  await expect(resetInventory(main, { resetPin: '1234' })).rejects.toThrow('Set an Inventory Reset PIN');
  await setInventoryResetPin('2468');
  await expect(resetInventory(main, { resetPin: '1234' })).rejects.toThrow('Incorrect inventory reset PIN.');
  expect(await names(main)).toEqual(['Soap']);
  await resetInventory(main, { resetPin: '2468' });
  expect([await names(main), await names(other)]).toEqual([[], ['Rice']]);
  expect(await stockMovements.count(main)).toBe(0);
  expect((await inventory.summary(main)).total).toBe(0);
});
