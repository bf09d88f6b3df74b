import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { productCatalogRepository as catalog } from '@/apps/korvel/services/catalog/productCatalogRepository';
import { searchPosCatalogShell } from './posCatalog';

const scope = { businessId: 'b1', branchId: 'main' };

const add = (name: string, sellingPrice: number) =>
  catalog.createProduct({ ...scope, name, sku: name, categoryId: '', unit: 'pcs', sellingPrice });

test('a café finds its menu behind a shelf of ingredients, what sells best first', async () => {
  for (const name of ['Asukal', 'Baking soda', 'Cinnamon', 'Flour']) await add(name, 0);
  const [latte, mocha] = [await add('Latte', 120), await add('Mocha', 140)];
  const sale = {
    ...scope,
    id: 's1',
    status: 'completed',
    createdAt: '2026-12-01T08:00:00Z',
    total: 0,
    payments: [],
  };
  const items = [
    { catalogItemId: latte.id, productId: latte.id, qty: 1 },
    { catalogItemId: mocha.id, productId: mocha.id, qty: 3 },
    { catalogItemId: 'gone', productId: 'gone', qty: 9 },
  ];
  await salesLedger.save([{ ...sale, items } as never]);
  const names = async (vertical: 'cafe' | 'retail', query?: string) =>
    (await searchPosCatalogShell({ ...scope, vertical, query }, { limit: 2 })).records.map(
      ({ name }) => name,
    );
  expect(await names('cafe')).toEqual(['Mocha', 'Latte']);
  expect(await names('cafe', 'l')).toEqual(['Latte']);
  expect(await names('retail', 'cin')).toEqual(['Cinnamon']);
});
