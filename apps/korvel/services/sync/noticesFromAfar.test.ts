/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';
import { businessDateIn } from '@/platform/values/businessDate';

const load = () => ({
  ...(require('./features/notificationFeature') as typeof import('./features/notificationFeature')),
  ...(require('@/apps/korvel/services/purchasing/billService') as typeof import('@/apps/korvel/services/purchasing/billService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

// Each of its devices loads every domain that gives notices: a busy machine takes a minute.
test('a phone that watches reads of bills until they are paid, and then who paid them, also after a cashier’s till has told, which knows of none', async () => {
  const { cloud, session, openTill, end, shop } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  /** Who told last, and what is known of bills. */
  const told = async () => {
    const [feature] = await cloud.sql<{ teller: string; titles: string }>(
      `select payload #>> '{sentBy,id}' as teller, (
         select string_agg(notice ->> 'title', ', ' order by notice ->> 'title')
         from jsonb_array_elements(payload -> 'notices') notice where notice ->> 'id' like 'bill-%'
       ) as titles
       from korvel_feature_monitor_snapshots where feature_key = 'notifications'`,
    );
    return feature;
  };
  const office = await openTill();
  await office.own.enterWorkplace(session);
  const bill = { ...branch, amount: 500, dueDate: businessDateIn(1) };
  const { id } = await office.own.billService.addBill({ ...bill, name: 'Meralco' });
  const { id: water } = await office.own.billService.addBill({ ...bill, name: 'Maynilad' });
  await office.own.billService.markPaid(branch, water, { paymentMethod: 'gcash' });
  await until(async () => (await told())?.titles === 'Bill due soon, Bill paid');

  const cashier = await hire(cloud, shop, 'cashier');
  const till = await openTill(undefined, { ...cashier, role: 'cashier' });
  await till.own.enterWorkplace({ ...session, userId: cashier.user, role: 'cashier' });
  await until(async () => (await told())?.teller === cashier.user);
  expect((await told())?.titles).toBe('Bill due soon, Bill paid');

  await office.own.billService.markPaid(branch, id, { paymentMethod: 'gcash' });
  await until(async () => (await told())?.titles === 'Bill paid, Bill paid');

  // What stands in one device's own logs, another one can't take back.
  const rights = ['settings.manage'];
  const backup = {
    id: 'backup-overdue',
    deviceId: 'office',
    for: rights,
    createdAt: new Date().toISOString(),
  };
  const leftBy = async (deviceId: string) => {
    const [left] = await cloud.sql<{ notices: unknown[] }>(
      `select korvel.with_other_notices(
         '${JSON.stringify({ notices: [], rights })}', '${JSON.stringify({ notices: [backup] })}', '${deviceId}'
       ) -> 'notices' as notices`,
    );
    return left?.notices.length;
  };
  expect([await leftBy('office'), await leftBy('another')]).toEqual([0, 1]);
  await end();
}, 300_000);
