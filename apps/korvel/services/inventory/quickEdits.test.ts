import { inventoryRepository as inventory } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createProduct, createVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { archiveItem, editItem, saveBarcode } from './quickEdits';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
const scope = { businessId: 'shop', branchId: 'main' };

test('what is corrected in the line of a size is the size, not its product or the other sizes', async () => {
  await enterWorkplace(session);
  const goods = { ...scope, sellingPrice: 10 };
  const { id: productId } = await createProduct({
    ...goods,
    name: 'Cola',
    categoryId: '',
    unit: 'pcs',
    barcode: '4801',
  });
  const { id: variantId } = await createVariant({ ...goods, productId, name: 'Small' });
  await createVariant({ ...goods, productId, name: 'Large' });
  const small = { ...scope, productId, variantId };
  await expect(saveBarcode(small, '48A')).rejects.toThrow('Barcode must contain numbers only.');
  await expect(saveBarcode(small, '4801')).rejects.toThrow('4801');
  await saveBarcode(small, ' 4802 ');
  await editItem(small, { name: 'Sakto', sellingPrice: 12 });
  const shown = async () =>
    (await inventory.page(scope)).records.map(({ name, sellingPrice, barcode }) => [
      name,
      sellingPrice,
      barcode,
    ]);
  expect(await shown()).toEqual([
    ['Cola', 10, '4801'],
    ['Cola Large', 10, '4801'],
    ['Cola Sakto', 12, '4802'],
  ]);
  await archiveItem(small);
  expect(await shown()).toHaveLength(2);
  await archiveItem({ ...scope, productId });
  expect(await shown()).toEqual([]);
});
