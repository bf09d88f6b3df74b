/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./riderDispatchService') as typeof import('./riderDispatchService')).riderDispatchService,
  ...(require('./deliveryBills') as typeof import('./deliveryBills')),
  ...(require('@/apps/korvel/services/orders/changeOrder') as typeof import('@/apps/korvel/services/orders/changeOrder')),
  ...(require('@/apps/korvel/services/orders/preparationTickets') as typeof import('@/apps/korvel/services/orders/preparationTickets')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/pairing/devicePairingService') as typeof import('@/apps/korvel/services/pairing/devicePairingService')),
  ...(require('@/apps/korvel/services/preparation/kitchenQueueService') as typeof import('@/apps/korvel/services/preparation/kitchenQueueService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a delivery has one rider in the end, though two tills gave it to two, and what was brought stays so', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { businessId, branchId } = business.session;
  const scope = { businessId, branchId };
  const [counter, office] = [await business.openTill(), await business.openTill()];
  const ana = await counter.own.addRider({ ...scope, displayName: ' Ana ', phone: '  ' });
  const ben = await counter.own.addRider({ ...scope, displayName: 'Ben' });
  expect([ana.displayName, ana.phone]).toEqual(['Ana', undefined]);
  await until(async () => (await office.own.list(scope)).riders.length === 2);
  const job = {
    orderId: randomUUID(),
    orderNumber: 'ORD-1',
    address: 'Purok 2',
    toCollect: 250,
    createdAt: '',
  };

  for (const till of [counter, office]) till.setOnline(false);
  await counter.own.assign(scope, ana.id, job);
  await new Promise((resolve) => setTimeout(resolve, 20));
  await office.own.assign(scope, ben.id, job);
  for (const till of [counter, office]) till.setOnline(true);
  const carried = async ({ own }: typeof counter) =>
    Promise.all([ana, ben].map(async ({ id }) => (await own.ofRider(scope, id)).length));
  for (const till of [counter, office]) await until(async () => String(await carried(till)) === '0,1');

  await counter.own.followDeliveries(scope);

  const [delivery] = await office.own.ofRider(scope, ben.id);
  const id = delivery?.id ?? '';
  await office.own.updateAssignment(scope, id, 'picked_up');
  await office.own.recordLocation(scope, ben.id, { latitude: 14.6, longitude: 121, accuracy: 8 });
  await until(async () => (await counter.own.list(scope)).riders[1]?.place !== undefined);
  await office.own.updateAssignment(scope, id, 'delivered');
  const stateOf = async () =>
    (await counter.own.list(scope)).assignments.find((each) => each.id === id)?.status;
  await until(async () => (await stateOf()) === 'delivered');
  await office.own.undoDelivered(scope, id);
  await until(async () => (await stateOf()) === 'picked_up');
  await office.own.updateAssignment(scope, id, 'delivered');
  await until(async () => (await stateOf()) === 'delivered');
  await counter.own.updateAssignment(scope, id, 'cancelled');
  expect(await stateOf()).toBe('delivered');
  const { assignments } = await counter.own.list(scope);
  expect(assignments.map(({ status, toCollect }) => [status, toCollect]).sort()).toEqual([
    ['delivered', 250],
    ['reassigned', 0],
  ]);
  await business.end();
});

process.env.EXPO_PUBLIC_WEB_APP_URL = 'https://shop.example';

test('a kitchen display and a rider’s phone, each with its one right, do their part of a delivery', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { businessId, branchId } = business.session;
  const scope = { businessId, branchId };
  const owner = { ...business.session, businessVertical: 'resto' as const };
  const counter = await business.openTill();
  await counter.own.enterWorkplace(owner);
  async function connect(seat: 'kitchen_display' | 'rider') {
    const device = await business.openTill();
    device.stopSync();
    await device.own.leaveWorkplace();
    const { qrValue, pairingToken } = await counter.own.devicePairingService.create(owner, seat);
    const link = new URLSearchParams(qrValue.split('?')[1]);
    const pair = link.get('pair') ?? '';
    await device.own.devicePairingService.registerTarget(pair);
    await counter.own.devicePairingService.approve(pairingToken);
    device.startSync(await device.own.devicePairingService.claim(pair, link.get('proof') ?? ''), 'resto');
    return device;
  }
  const [wall, phone] = [await connect('kitchen_display'), await connect('rider')];
  const lomi = { id: randomUUID(), catalogItemId: randomUUID(), productId: randomUUID(), name: 'Lomi' };
  const { id: orderId } = await counter.own.openOrder(
    { ...scope, kind: 'bill', vertical: 'resto', number: 'ORD-1' },
    () => ({ lines: [{ ...lomi, station: 'kitchen', quantity: 1, unitPrice: 70 }] }),
  );
  const ref = { ...scope, orderId };
  await counter.own.verticalPosService.sendToPreparation(ref);
  const cards = async ({ own }: typeof counter) => (await own.kitchenQueueService.getQueue(scope)).cards;
  await until(async () => (await cards(wall)).length === 1);
  const ticketIds = (await cards(wall))[0]?.ticketIds ?? [];
  await wall.own.preparationTicketService.updatePreparationTickets({ ...ref, ticketIds, status: 'ready' });
  const { sla } = await wall.own.kitchenQueueService.getQueue(scope);
  await wall.own.kitchenQueueService.saveKitchenSla({ ...sla, yellowMinutes: 45 });
  await until(async () => (await cards(counter))[0]?.status === 'ready');
  await until(async () => (await counter.own.kitchenQueueService.getKitchenSla(scope)).yellowMinutes === 45);

  const jun = await counter.own.addRider({ ...scope, displayName: 'Jun' });
  await counter.own.assign(scope, jun.id, { orderId, orderNumber: 'ORD-1', toCollect: 70, createdAt: '' });
  const carried = async () => (await phone.own.ofRider(scope, jun.id))[0];
  await until(async () => (await carried())?.toCollect === 70);
  await phone.own.updateAssignment(scope, (await carried())?.id ?? '', 'accepted');
  await counter.own.verticalPosService.cancelOrder({ ...ref, reason: 'Nobody is at home' });
  await counter.own.followDeliveries(scope);
  await until(async () => (await carried())?.isCalledOff === true);
  expect(await carried()).toMatchObject({ toCollect: 0, status: 'accepted' });
  await business.end();
}, 240_000);
