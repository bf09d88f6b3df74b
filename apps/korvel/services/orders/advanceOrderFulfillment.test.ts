import { randomUUID } from 'node:crypto';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { CartLine } from '@/apps/korvel/offline/pos/records';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { updateHardwareFulfillment } from './advanceOrderFulfillment';
import { advanceOrderService } from './advanceOrderService';
import { payPart } from './payPart';
import { verticalPosService } from './verticalPosService';

const branch = { businessId: 'shop', branchId: 'main' };
const place = { ...branch, businessVertical: 'hardware' as const };

async function orderOf(fulfillmentType: 'pickup' | 'delivery', lines: ReadonlyArray<Partial<CartLine>>) {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  const id = randomUUID();
  const sack: CartLine = {
    ...{ catalogItemId: 'sack', productId: 'sack', name: 'Cement', price: 250, qty: 100 },
    ...{ unit: 'bag', baseUnit: 'bag', baseUnitQuantity: 1, inventoryPolicy: 'direct' },
    ...{ retailPrice: 250, appliedPriceTier: 'retail' },
  };
  const cart = lines.map((line, index) => ({ ...sack, ...line, cartLineId: `${id}-${index}` }));
  const details = {
    ...{ customerId: 'luz', customerName: 'Luz', readyAt: '2099-01-02T10:00:00+08:00', fulfillmentType },
  };
  await verticalPosService.createOrder({
    ...branch,
    id,
    kind: 'advance',
    vertical: 'hardware',
    cart,
    details,
  });
  return { ...branch, orderId: id };
}

const pay = (orderId: string, amount: number, key: string) => {
  const payment = { payments: [{ method: 'cash' as const, amount }], tendered: amount };
  return payPart({ ...branch, orderId }, { share: amount, key, payment }, place);
};

const left = async (productId: string) => (await levelsOf(branch, [{ productId }]))[0];

test('a hundred sacks are fetched in three parts, paid between them, and leave the stock once', async () => {
  await recordStock([{ ...branch, productId: 'sack', type: 'initial_stock', quantityDelta: 500 }]);
  const ref = await orderOf('pickup', [{}]);
  const line = `${ref.orderId}-0`;
  const fetch = (quantity: number, claimedBy = 'Mang Ben') =>
    updateHardwareFulfillment(ref, 'picked_up', { claimedBy, quantities: { [line]: quantity } });
  await expect(fetch(40)).rejects.toThrow('Invalid fulfillment transition');
  await updateHardwareFulfillment(ref, 'ready');
  await expect(fetch(40, ' ')).rejects.toThrow('Enter the person receiving the order.');
  await expect(updateHardwareFulfillment(ref, 'out_for_delivery')).rejects.toThrow('This is a pickup order.');
  expect(await fetch(40)).toMatchObject({ status: 'ready', released: { [line]: 40 } });
  await expect(fetch(60.5)).rejects.toThrow('Only what is left');
  await expect(advanceOrderService.cancel(branch, ref.orderId, 'Moved')).rejects.toThrow('returns workflow');
  await pay(ref.orderId, 20_000, 'first form');
  await fetch(40);
  expect((await left('sack'))?.quantity).toBe(420);
  expect(await fetch(20)).toMatchObject({ status: 'ready', balanceDue: 5000, receivedBy: 'Mang Ben' });
  await fetch(20);
  expect((await left('sack'))?.quantity).toBe(400);
  await pay(ref.orderId, 5000, 'second form');
  expect(await advanceOrderService.get(branch, ref.orderId)).toMatchObject({
    ...{ status: 'completed', isOpen: false, balanceDue: 0, paidAmount: 25_000 },
    payments: [{ kind: 'deposit' }, { kind: 'full_payment' }],
  });
});

test('a delivery of roofing leaves by its metres, and is over when somebody has taken it', async () => {
  await recordStock([
    { ...branch, productId: 'roof', type: 'initial_stock', quantityDelta: 100, meterDelta: 100 },
  ]);
  const roofing = { version: 1, lengthMeters: 3.5, pricedPerMeter: true } as CartLine['roofing'];
  const sheet = { productId: 'roof', catalogItemId: 'roof', unit: 'm', baseUnit: 'm', baseUnitQuantity: 1 };
  const ref = await orderOf('delivery', [{ ...sheet, qty: 4, roofing, tracksMeters: true }]);
  await updateHardwareFulfillment(ref, 'ready');
  await updateHardwareFulfillment(ref, 'out_for_delivery');
  expect(await left('roof')).toMatchObject({ quantity: 86, meters: 86 });
  await pay(ref.orderId, 1000, 'at the door');
  const [onItsWay] = await orders.find(branch, { where: 'id = ?', params: [ref.orderId] });
  expect(onItsWay && readOrder(onItsWay).isOpen).toBe(true);
  expect(await updateHardwareFulfillment(ref, 'delivered', { claimedBy: 'Luz' })).toMatchObject({
    ...{ status: 'completed', receivedBy: 'Luz', isOpen: false },
  });
});
