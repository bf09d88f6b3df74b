/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./quotations') as typeof import('./quotations')),
  ...(require('@/apps/korvel/services/orders/bills/payPart') as typeof import('@/apps/korvel/services/orders/bills/payPart')),
  ...(require('@/apps/korvel/services/orders/returnOrdered') as typeof import('@/apps/korvel/services/orders/returnOrdered')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
});

test('two tills hand out one roof, one of them offline, and the other pays back what was brought back', async () => {
  const business = await openTestBusiness({ load, vertical: 'hardware' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [counter, yard] = [await business.openTill(), await business.openTill()];
  const { own } = counter;
  const { id: productId } = await own.createProduct({
    ...branch,
    name: 'Portland cement',
    sellingPrice: 250,
    categoryId: '',
    unit: 'bag',
  });
  await own.recordStock([{ ...branch, productId, type: 'initial_stock', quantityDelta: 100 }]);
  const cart = own.createPosCart(businessId);
  cart.addProduct({
    id: productId,
    productId,
    name: 'Portland cement',
    price: 250,
    unit: 'bag',
    status: 'available',
  });
  const key = cart.view().cart[0]?.cartLineId ?? '';
  cart.updateQty(key, 40);
  cart.setCustomer({ id: randomUUID(), customerName: 'Engr. Lim' });
  const ref = { ...branch, orderId: randomUUID() };
  await own.createHardwareQuotation(branch, cart, { id: ref.orderId, depositAmount: 5000 });
  const payment = { payments: [{ method: 'cash' as const, amount: 10_000 }], tendered: 10_000 };
  await own.payPart(ref, { share: 10_000, key: 'all', payment }, { ...branch, businessVertical: 'hardware' });
  const read = (till: typeof counter) => till.own.findHardwareQuotation(ref);
  const left = async (till: typeof counter) =>
    (await till.own.levelsOf(branch, [{ productId }]))[0]?.quantity;
  await until(async () => (await read(yard))?.amountPaid === 10_000 && (await left(yard)) === 100);

  yard.setOnline(false);
  const release = (till: typeof counter, quantity: number) =>
    till.own.fulfillHardwareQuotation(ref, { claimedBy: 'Ben', quantities: { [key]: quantity } });
  await release(yard, 15);
  await release(counter, 25);
  yard.setOnline(true);
  await until(async () => (await read(yard))?.status === 'fulfilled');
  // The yard has to know how the order was paid before it pays back.
  await until(async () => (await yard.own.salesLedger.count(branch)) === 1);
  const goods = {
    id: randomUUID(),
    quantities: { [key]: 4 },
    reason: 'Left over',
    restock: true,
    approval: approvedBy('Nena'),
  };
  expect(await yard.own.returnOrdered(ref, goods)).toMatchObject({ worth: 1000, payBack: 1000 });

  for (const till of [counter, yard]) {
    await until(async () => (await left(till)) === 64);
    await until(async () => (await read(till))?.returnedWorth === 1000);
    expect(await read(till)).toMatchObject({ status: 'fulfilled', balanceDue: 0, overpaid: 0 });
  }
  await business.end();
});
