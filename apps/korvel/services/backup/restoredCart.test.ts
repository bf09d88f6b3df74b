/*
 * Backs up a cart that is still open, pays it, puts the backed-up values back, and expects a newly
 * opened cart to be empty.
 */
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { announceValues, copyValues, valuesAfterRestore } from './backupValues';

/**
 * The cart's calls are not awaited here, so each stage gets 20 ms to reach storage. Without the
 * pause before copyValues, the backup might lack the rice and the test would prove nothing.
 */
const written = () => new Promise((resolve) => setTimeout(resolve, 20));

test('a cart that was paid since the backup does not come back with it', async () => {
  const cart = createPosCart('b1');
  const close = cart.open();
  await written();
  cart.addProduct({
    id: 'rice',
    productId: 'rice',
    name: 'Rice',
    price: 50,
    status: 'available',
    unit: 'kg',
  });
  cart.keep();
  await written();
  const backup = await copyValues('b1');
  cart.commitTransaction(cart.prepareTransaction() as unknown as SaleTransaction);
  close();
  await written();
  const changes = await valuesAfterRestore({ businessId: 'b1', branchIds: [], ...backup });
  await keyValueStore.write(changes);
  announceValues(changes);
  const next = createPosCart('b1');
  const closeNext = next.open();
  await written();
  expect(next.view().cart).toEqual([]);
  closeNext();
});
