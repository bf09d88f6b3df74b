import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { returnVoidedStock, takeSaleFromStock } from './saleStock';
import { readServiceConsumables, saveServiceConsumables } from './serviceConsumables';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
const scope = { businessId: 'shop', branchId: 'main' };
const dye = { productId: 'dye', name: 'Hair dye', unit: 'bottle', quantity: 1, serves: 3 };

test('a service takes its share of what it uses up, gives it back with a void, and keeps the numbers as typed', async () => {
  await enterWorkplace(session);
  await recordStock([{ ...scope, productId: 'dye', type: 'purchase', quantityDelta: 10 }]);
  await saveServiceConsumables(scope, 'colouring', [{ ...dye, serves: 5 }]);
  await saveServiceConsumables(scope, 'colouring', [dye]);
  expect(await readServiceConsumables(scope, 'colouring')).toEqual([dye]);
  const sale = {
    ...scope,
    id: 'tx-1',
    transactionNumber: 'TX-1',
    status: 'completed',
    items: [{ id: '1', productId: 'colouring', name: 'Colouring', qty: 6, inventoryPolicy: 'none' }],
  } as unknown as SaleTransaction;
  const left = async () => (await levelsOf(scope, [dye]))[0]?.quantity;
  await writeTogether((together) => takeSaleFromStock(sale, together));
  expect(await left()).toBe(8);
  await writeTogether((together) => returnVoidedStock(sale, together));
  expect(await left()).toBe(10);
  await saveServiceConsumables(scope, 'colouring', []);
  expect(await readServiceConsumables(scope, 'colouring')).toEqual([]);
});
