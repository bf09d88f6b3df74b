import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { hasUntaken, noteUntaken } from '@/apps/korvel/offline/store/relayNews';

test('goods that another till has told wait for nobody once they are deleted', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await products.save([{ ...branch, id: 'rice', name: 'Rice' } as CatalogProduct]);
  await writeTogether((together) => noteUntaken('products', branch, ['rice'], together));
  expect(await hasUntaken(branch)).toBe(true);
  await products.remove(branch, ['rice']);
  expect(await hasUntaken(branch)).toBe(false);
});
