/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () =>
  (require('./riderDispatchService') as typeof import('./riderDispatchService')).riderDispatchService;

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

  const [delivery] = await office.own.ofRider(scope, ben.id);
  const id = delivery?.id ?? '';
  await office.own.updateAssignment(scope, id, 'picked_up');
  await office.own.recordLocation(scope, ben.id, { latitude: 14.6, longitude: 121, accuracy: 8 });
  await until(async () => (await counter.own.list(scope)).riders[1]?.place !== undefined);
  await office.own.updateAssignment(scope, id, 'delivered');
  const stateOf = async () =>
    (await counter.own.list(scope)).assignments.find((each) => each.id === id)?.status;
  await until(async () => (await stateOf()) === 'delivered');
  await counter.own.updateAssignment(scope, id, 'cancelled');
  expect(await stateOf()).toBe('delivered');
  await business.end();
});
