/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import type { VerticalPosCache } from '@/apps/korvel/offline/sync/verticalRecords';
import { openShop } from '@/cloud/testing/openShop';
import { closeSockets, TestCloud } from '@/cloud/testing/testCloud';
import { NetworkLine } from './testing/networkLine';
import { type Device, openDevice } from './testing/openDevice';

let cloud: TestCloud;
let session: KorvelSession;
let lines: NetworkLine[] = [];
let devices: Device[] = [];
const account = { email: 'ana@kape.example', password: 'one of many beans' };

async function newLine() {
  const line = await NetworkLine.to(Number(new URL(cloud.url).port));
  lines.push(line);
  return line;
}

function newDevice(line: NetworkLine, stored?: Record<string, string>) {
  const device = openDevice(line, cloud.anonKey, () => session.businessId, stored);
  devices.push(device);
  return device;
}

/** A second device of the same owner, in step with the cloud. */
async function joinedDevice() {
  const line = await newLine();
  const device = newDevice(line);
  const { error } = await device.cloud.auth.signInWithPassword(account);
  if (error) throw error;
  device.startSync(session, 'cafe');
  await until(async () => device.syncState().lastSuccessAt !== undefined);
  return { device, line };
}

async function until(condition: () => Promise<boolean>, withinMs = 20_000): Promise<number> {
  const start = Date.now();
  while (!(await condition())) {
    if (Date.now() - start > withinMs) throw new Error(`Not within ${withinMs} ms.`);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  return Date.now() - start;
}

const addOrder = (id: string) => (current: VerticalPosCache) => ({
  ...current,
  orders: [...current.orders, { id, branchId: session.branchId, revision: 1, status: 'open', lines: [] }],
});
const addItem =
  (id: string, price = 1) =>
  (current: VerticalPosCache) => ({
    ...current,
    menuItems: [...current.menuItems.filter((item) => item.id !== id), { id, price }],
  });
const revise = (id: string, revision: number, status: string) => (current: VerticalPosCache) => ({
  ...current,
  orders: current.orders.map((order) => (order.id === id ? { ...order, revision, status } : order)),
});
const idsOf = async (device: Device) => {
  const { orders, menuItems } = await device.load();
  return [...orders, ...menuItems].map((record) => record.id).sort();
};
const isInStep = async (device: Device) => (await device.load()).syncQueue.length === 0;

beforeAll(async () => {
  cloud = await TestCloud.start();
  const shop = await openShop(cloud, 'Kape ni Ana');
  const { error } = await shop.device.auth.updateUser(account);
  if (error) throw error;
  session = { userId: shop.user, businessId: shop.business, branchId: shop.branch, role: 'owner' };
});

afterEach(async () => {
  jest.restoreAllMocks();
  await closeSockets(devices.map((device) => device.cloud));
  for (const device of devices) {
    device.stopSync();
    await device.cloud.auth.stopAutoRefresh();
  }
  for (const line of lines) await line.close();
  lines = [];
  devices = [];
});

afterAll(() => cloud?.stop());

test('what one device changes the other shows within a second', async () => {
  const [till, kitchen] = [await joinedDevice(), await joinedDevice()];
  await till.device.change(addOrder('latte'));
  expect(await until(async () => (await idsOf(kitchen.device)).includes('latte'))).toBeLessThan(1000);
  await kitchen.device.change(addItem('menu: latte', 120));
  expect(await until(async () => (await idsOf(till.device)).includes('menu: latte'))).toBeLessThan(1000);
  const { businessId } = session;
  await till.device.settings.saveBusinessProfile({ businessId, serviceChargeRate: 7 });
  const rate = async () => (await kitchen.device.settings.getBusinessProfile(businessId)).serviceChargeRate;
  expect(await until(async () => (await rate()) === 7)).toBeLessThan(1000);
});

test('an hour of work without a network on both devices meets afterwards: nothing twice, nothing lost', async () => {
  const [till, kitchen] = [await joinedDevice(), await joinedDevice()];
  await till.device.change(addOrder('table 5'));
  await till.device.change(addItem('tea', 20));
  await until(async () => (await idsOf(kitchen.device)).includes('tea'));
  for (const { device } of [till, kitchen]) device.setOnline(false);
  for (let number = 1; number <= 30; number += 1) {
    await till.device.change(addOrder(`till ${number}`));
    await kitchen.device.change(addOrder(`kitchen ${number}`));
  }
  await till.device.change(addItem('tea', 25));
  await kitchen.device.change(revise('table 5', 4, 'served'));
  await new Promise((resolve) => setTimeout(resolve, 100));
  await till.device.change(revise('table 5', 2, 'sent'));
  await kitchen.device.change(addItem('tea', 30));

  // The one with the newer price comes back first, and the other's older one must not win by coming late.
  kitchen.device.setOnline(true);
  await until(async () => isInStep(kitchen.device));
  till.device.setOnline(true);
  await until(async () => isInStep(till.device));
  const records = async ({ device }: typeof till) => {
    const { orders, menuItems } = await device.load();
    return [...orders, ...menuItems].map((record) => JSON.stringify(Object.entries(record).sort())).sort();
  };
  await until(async () => {
    const [atTill, inKitchen] = [await records(till), await records(kitchen)];
    return JSON.stringify(atTill) === JSON.stringify(inKitchen);
  });
  const { orders, menuItems } = await till.device.load();
  expect(menuItems.filter((item) => item.id === 'tea')).toEqual([{ id: 'tea', price: 30 }]);
  expect(orders.find((order) => order.id === 'table 5')).toMatchObject({ status: 'served' });
  const made = orders.map((order) => order.id).filter((id) => /^(till|kitchen) /.test(id ?? ''));
  expect([made.length, new Set(made).size]).toEqual([60, 60]);
}, 60_000);

test('a device that dies in the middle of an upload uploads nothing twice when it is back', async () => {
  const [till, kitchen] = [await joinedDevice(), await joinedDevice()];
  till.line.loseAnswersFrom('POST /rest/v1/korvel_vertical_sync_mutations');
  await till.device.change(addOrder('mocha'));
  await until(async () => (await idsOf(kitchen.device)).includes('mocha'));
  const stored = { ...till.device.stored() };
  expect(await isInStep(till.device)).toBe(false);
  till.device.stopSync();
  till.line.cut();

  const again = newDevice(await newLine(), stored);
  again.startSync(session, 'cafe');
  await until(async () => isInStep(again));
  const uploaded = "select from korvel_vertical_sync_mutations where entity_local_id = 'mocha'";
  expect(await cloud.sql(uploaded)).toHaveLength(1);
  expect((await idsOf(kitchen.device)).filter((id) => id === 'mocha')).toHaveLength(1);
}, 30_000);

test('a device that was away while the branch was reset brings nothing of the old back', async () => {
  const [till, kitchen] = [await joinedDevice(), await joinedDevice()];
  await till.device.change(addOrder('before the reset'));
  await till.device.change(addItem('menu: reset', 120));
  const isThere = async (device: Device, id: string) => (await idsOf(device)).includes(id);
  await until(() => isThere(kitchen.device, 'before the reset'));
  kitchen.device.setOnline(false);
  await kitchen.device.change(addOrder('unsent'));

  const { businessId, branchId } = session;
  await cloud.sql(`delete from korvel_vertical_sync_mutations where branch_local_id = '${branchId}'`);
  await cloud.sql(`insert into korvel.branch_reset_epochs values ('${businessId}', '${branchId}', 1)`);
  const clock = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + 60_000);
  kitchen.device.setOnline(true);
  await until(async () => !(await isThere(kitchen.device, 'unsent')) && (await isInStep(kitchen.device)));
  await kitchen.device.change(addOrder('after the reset'));
  await until(async () => isInStep(kitchen.device));
  const left = 'select entity_local_id from korvel_vertical_sync_mutations where branch_local_id is not null';
  expect(await cloud.sql(left)).toEqual([{ entity_local_id: 'after the reset' }]);
  expect((await kitchen.device.load()).orders.map((order) => order.id)).toEqual(['after the reset']);
  await until(() => isThere(kitchen.device, 'menu: reset'));
}, 30_000);

test('a record that the cloud refuses holds up no other, and says why', async () => {
  const [till, kitchen] = [await joinedDevice(), await joinedDevice()];
  await till.device.change((current) => ({
    ...current,
    menuItems: [
      ...current.menuItems,
      ...Array.from({ length: 150 }, (_, index) => ({
        id: `dish ${index}`,
        name: index === 70 ? 'bad \u0000' : 'good',
      })),
    ],
  }));
  await until(
    async () => (await idsOf(kitchen.device)).filter((id) => id?.startsWith('dish')).length === 149,
  );
  const { syncQueue } = await till.device.load();
  expect(syncQueue).toMatchObject([
    { entityId: 'dish 70', status: 'failed', lastError: expect.stringContaining('nicode') },
  ]);
  expect(till.device.syncState()).toMatchObject({
    pending: 1,
    lastError: '1 kitchen/order update will retry',
  });
}, 30_000);
