/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { openTestBusiness, sessionOf, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/orders/orderRecords') as typeof import('@/apps/korvel/offline/orders/orderRecords')),
  ...(require('@/apps/korvel/offline/audit/auditEventRecords') as typeof import('@/apps/korvel/offline/audit/auditEventRecords')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('./bills/openBills') as typeof import('./bills/openBills')),
  ...(require('./bills/settleCart') as typeof import('./bills/settleCart')),
  ...(require('@/apps/korvel/services/sales/lookedAt') as typeof import('@/apps/korvel/services/sales/lookedAt')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('./verticalPosService') as typeof import('./verticalPosService')),
});

const dish = (name: string, price: number): PosProduct => {
  const id = randomUUID();
  const fixed = { status: 'available', unit: 'pc', itemKind: 'menu_item', inventoryPolicy: 'none' } as const;
  return { id, productId: id, name, price, ...fixed };
};

test('the owner hears of a dish that a waiter called off, and of one that was sold for a tenth', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { session, cloud, shop } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const place = { ...branch, businessVertical: 'resto' as const };
  const worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
  const [office, till] = [await business.openTill(), await business.openTill(undefined, worker)];
  await office.own.enterWorkplace(session);
  await till.own.enterWorkplace({ ...sessionOf(worker), ...branch });

  const { own } = till;
  const cart = own.createPosCart(branch.businessId);
  for (const each of [dish('Crispy pata', 680), dish('Bulalo', 450)]) cart.addProduct(each, true);
  const flow = { paymentFlow: 'pay_on_bill_out', sends: true } as const;
  const bill = await own.saveOpenBill(cart, place, flow);
  const ref = { ...branch, orderId: bill?.id ?? '' };
  const lineId = bill?.lines.find(({ name }) => name === 'Bulalo')?.id ?? '';
  await own.verticalPosService.cancelOrderLine({ ...ref, lineId, reason: 'Customer request', by: 'Nena' });
  expect(await own.auditEvents.find(branch, { where: '1' })).toEqual(
    expect.arrayContaining([
      expect.objectContaining({
        summary: 'Cancelled after it was sent to the kitchen: 1× Bulalo',
        after: { reason: 'Customer request', authorizedBy: 'Nena', amount: 450 },
      }),
    ]),
  );

  // Agreed on at one moment, and paid at another.
  const takeUp = async () => {
    const order = await own.verticalPosService.getOrder(ref);
    if (order) cart.resumeOperationalOrder(order);
    return posCartLineKey(cart.view().cart[0] as never);
  };
  cart.setCartItemPrice(await takeUp(), 68);
  await own.saveOpenBill(cart, place, flow);
  await takeUp();
  await own.settleCart(cart, { payments: [{ method: 'cash', amount: 68 }], tendered: 68 }, place);

  const lines = async () => (await office.own.pageToLookAt(branch, null, 9)).records;
  await until(async () => (await lines()).length === 2);
  expect((await lines()).map(({ kind, amount, sentBy }) => [kind, amount, sentBy?.id]).sort()).toEqual([
    ['discount', 612, worker.user],
    ['dishes', 450, worker.user],
  ]);
  await business.end();
});

test('what the owner calls off is looked at by nobody, whichever device hands it in', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { session, cloud, shop } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
  const [office, till] = [await business.openTill(), await business.openTill(undefined, worker)];
  await office.own.enterWorkplace(session);
  await till.own.enterWorkplace({ ...sessionOf(worker), ...branch });
  const cart = office.own.createPosCart(branch.businessId);
  for (const each of [dish('Crispy pata', 680), dish('Bulalo', 450)]) cart.addProduct(each, true);
  const flow = { paymentFlow: 'pay_on_bill_out', sends: true } as const;
  const bill = await office.own.saveOpenBill(cart, { ...branch, businessVertical: 'resto' }, flow);
  const ref = { ...branch, orderId: bill?.id ?? '', reason: 'Customer request' };
  const callOff = async (name: string) => {
    const lineId = bill?.lines.find((line) => line.name === name)?.id ?? '';
    await office.own.verticalPosService.cancelOrderLine({ ...ref, lineId });
  };
  const told = async () =>
    (await cloud.sql("select from korvel_monitoring_events where event_type = 'order.dish_cancelled'"))
      .length;
  const listed = async () => (await cloud.sql('select from korvel_to_look_at')).length;
  await callOff('Bulalo');
  await until(async () => (await told()) === 1);
  expect(await listed()).toBe(0);

  // One device calls off a dish while it is offline. The other one hears of it over Wi-Fi, and is online.
  await until(async () => (await till.own.orders.get(branch, ref.orderId)) !== undefined);
  office.setOnline(false);
  await callOff('Crispy pata');
  const heard = await office.own.orders.get(branch, ref.orderId);
  if (heard) await till.own.orders.save([heard]);
  await until(async () => (await listed()) === 1);
  office.setOnline(true);
  await until(async () => (await told()) === 2);
  expect(await listed()).toBe(0);
  await business.end();
});
