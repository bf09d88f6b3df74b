/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { NetworkLine } from '@/apps/korvel/services/sync/testing/networkLine';
import { type Device, openDevice } from '@/apps/korvel/services/sync/testing/openDevice';
import { openShop } from '@/cloud/testing/openShop';
import { closeSockets, TestCloud } from '@/cloud/testing/testCloud';

const loadCatalog = () => {
  const { productCatalogRepository }: typeof import('./productCatalogRepository') =
    require('./productCatalogRepository');
  const { listProductCatalogSyncConflicts }: typeof import('@/apps/korvel/offline/catalog/codeConflicts') =
    require('@/apps/korvel/offline/catalog/codeConflicts');
  return { ...productCatalogRepository, listProductCatalogSyncConflicts };
};
type Till = Device<ReturnType<typeof loadCatalog>>;

let cloud: TestCloud;
let session: KorvelSession & { branchId: string };
const devices: Till[] = [];
const lines: NetworkLine[] = [];
const account = { email: 'nena@tindahan.example', password: 'one of many shelves' };

async function until(condition: () => Promise<boolean>): Promise<void> {
  const end = Date.now() + 20_000;
  while (!(await condition())) {
    if (Date.now() > end) throw new Error('Not within 20 s.');
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

async function open(): Promise<Till> {
  const line = await NetworkLine.to(Number(new URL(cloud.url).port));
  const device = openDevice(line, cloud.anonKey, () => session.businessId, {}, { loadOwn: loadCatalog });
  lines.push(line);
  devices.push(device);
  await device.cloud.auth.signInWithPassword(account);
  device.startSync(session, 'cafe');
  await until(async () => device.syncState().lastSuccessAt !== undefined);
  return device;
}

beforeAll(async () => {
  cloud = await TestCloud.start();
  const shop = await openShop(cloud, 'Tindahan ni Nena');
  const { error } = await shop.device.auth.updateUser(account);
  if (error) throw error;
  session = { userId: shop.user, businessId: shop.business, branchId: shop.branch, role: 'owner' };
});

afterAll(async () => {
  await closeSockets(devices.map((device) => device.cloud));
  for (const device of devices) device.stopSync();
  for (const line of lines) await line.close();
  await cloud?.stop();
});

const shelfOf = async ({ own }: Till) =>
  (await own.searchLocalProducts(session)).map(({ name, sellingPrice, sku = '' }) => [
    name,
    sellingPrice,
    sku,
  ]);
const holds = (device: Till, shelf: unknown[]) =>
  until(async () => JSON.stringify(await shelfOf(device)) === JSON.stringify(shelf));

test('two devices that were apart have all products afterwards, and the later one mends a code that both gave', async () => {
  const [office, till] = [await open(), await open()];
  const { businessId, branchId } = session;
  const add = ({ own }: Till, name: string, sku: string) =>
    own.createProduct({ businessId, branchId, categoryId: '', unit: 'pcs', sellingPrice: 10, name, sku });
  const rice = await add(office, 'Rice', 'RICE');
  await office.own.createVariant({
    businessId,
    branchId,
    productId: rice.id,
    name: '5kg',
    sellingPrice: 260,
  });
  await holds(till, [
    ['Rice', 10, 'RICE'],
    ['Rice 5kg', 260, 'RICE'],
  ]);

  till.setOnline(false);
  const soap = await add(till, 'Soap', 'NEW');
  await till.own.updateProduct(session, rice.id, { sellingPrice: 54 });
  await add(office, 'Sugar', 'NEW');
  await office.own.updateProduct(session, rice.id, { name: 'Rice, white' });
  till.setOnline(true);

  const shelf = (ofSoap: string) => [
    ['Rice, white', 54, 'RICE'],
    ['Rice, white 5kg', 260, 'RICE'],
    ['Soap', 10, ofSoap],
    ['Sugar', 10, 'NEW'],
  ];
  await holds(till, shelf('NEW'));
  await until(async () => (await till.own.listProductCatalogSyncConflicts(session)).length > 0);
  expect(await till.own.listProductCatalogSyncConflicts(session)).toEqual([
    {
      entity: 'product',
      id: soap.id,
      message: 'SKU NEW already belongs to another product or variant in this branch.',
    },
  ]);
  expect(await office.own.listProductCatalogSyncConflicts(session)).toEqual([]);
  await till.own.updateProduct(session, soap.id, { sku: 'SOAP' });
  for (const device of [office, till]) await holds(device, shelf('SOAP'));
  expect(await till.own.listProductCatalogSyncConflicts(session)).toEqual([]);
}, 120_000);
