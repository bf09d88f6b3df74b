/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, sessionOf, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./importPlenboWorkbook') as typeof import('./importPlenboWorkbook')),
  ...(require('./plenboWorkbook') as typeof import('./plenboWorkbook')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('600 items that were imported without a network all go up after the app was closed, also those that a colleague may not send who signs in meanwhile', async () => {
  const business = await openTestBusiness({ load, vertical: 'duvozoz' });
  const { cloud, shop, session } = business;
  const { businessId, branchId } = session;
  const add = async ({ own }: TestTill<ReturnType<typeof load>>, name: string, count: number) => {
    await own.enterWorkplace(session);
    const lines = Array.from({ length: count }, (_, index) => `${name} ${index},5`);
    const list = new TextEncoder().encode(['Item,Retail Price', ...lines].join('\n'));
    const preview = own.previewPlenboWorkbook('list.csv', list);
    const { catalogued } = await own.importPlenboWorkbookMasterData({ businessId, branchId, preview });
    expect(catalogued).toBe(count);
  };
  const inCloud = async () =>
    (await cloud.sql<{ count: number }>('select count(*)::integer as count from korvel_products'))[0]?.count;

  let till = await business.openTill();
  till.setOnline(false);
  await add(till, 'Feed', 600);
  expect(await inCloud()).toBe(0);
  till.die();
  till = await business.openTill(till);
  await until(async () => (await inCloud()) === 600);

  // The records that the owner has left are not the cashier's to send, and wait for somebody who may.
  till.setOnline(false);
  await add(till, 'Hose', 30);
  till.stopSync();
  const { data: owner } = await till.cloud.auth.getSession();
  const cashier = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
  const { data: other } = await cashier.device.auth.getSession();
  till.setOnline(true);
  if (!other.session || !owner.session) throw new Error('Nobody is signed in.');
  await till.cloud.auth.setSession(other.session);
  await till.own.enterWorkplace(sessionOf(cashier));
  till.startSync(sessionOf(cashier), 'duvozoz');
  await new Promise((resolve) => setTimeout(resolve, 1500));
  till.stopSync();
  await till.cloud.auth.setSession(owner.session);
  await till.own.enterWorkplace(session);
  till.startSync(session, 'duvozoz');
  await until(async () => (await inCloud()) === 630);
  await business.end();
}, 180_000);
