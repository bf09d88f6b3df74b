import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { returnVoidedStock, takeSaleFromStock } from './saleStock';
import { readServiceConsumables, saveServiceConsumables } from './serviceConsumables';
import { withCosts } from './soldCosts';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
const scope = { businessId: 'shop', branchId: 'main' };
const dye = { productId: 'dye', name: 'Hair dye', unit: 'bottle', quantity: 1, serves: 3 };

test('a service takes its share of what it uses up, gives it back with a void, and keeps the numbers as typed', async () => {
  await enterWorkplace(session);
  await products.save([{ ...scope, id: 'dye', name: 'Hair dye', unit: 'bottle' } as CatalogProduct]);
  await recordStock([{ ...scope, productId: 'dye', type: 'purchase', quantityDelta: 10 }]);
  await saveServiceConsumables(scope, 'colouring', [{ ...dye, serves: 5 }]);
  await saveServiceConsumables(scope, 'colouring', [dye]);
  expect(await readServiceConsumables(scope, 'colouring')).toEqual([dye]);
  const sold = { productId: 'colouring', catalogItemId: 'colouring', name: 'Colouring', price: 1, qty: 6 };
  const left = async () => (await levelsOf(scope, [dye]))[0]?.quantity;
  const sale = await writeTogether(async (together) => {
    const items = await withCosts(
      scope,
      [{ ...sold, itemKind: 'service', inventoryPolicy: 'none' }],
      together,
    );
    const made = { ...scope, id: 'tx-1', transactionNumber: 'TX-1', status: 'completed', items };
    await takeSaleFromStock(made as SaleTransaction, together);
    return made as SaleTransaction;
  });
  expect(await left()).toBe(8);
  await writeTogether((together) => returnVoidedStock(sale, together));
  expect(await left()).toBe(10);
  await saveServiceConsumables(scope, 'colouring', []);
  expect(await readServiceConsumables(scope, 'colouring')).toEqual([]);
});
