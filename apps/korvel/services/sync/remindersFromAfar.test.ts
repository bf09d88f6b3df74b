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
test('a phone that watches is reminded of a bill until it is paid, also after a cashier’s till has told, which knows of none', async () => {
  const { cloud, session, openTill, end, shop } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  /** Who told last, and whether the bill is in it. */
  const told = async () => {
    const [feature] = await cloud.sql<{ teller: string; reminders: string }>(
      `select payload #>> '{sentBy,id}' as teller, payload ->> 'reminders' as reminders
       from korvel_feature_monitor_snapshots where feature_key = 'notifications'`,
    );
    return { teller: feature?.teller, hasBill: feature?.reminders.includes('Meralco') };
  };
  const office = await openTill();
  await office.own.enterWorkplace(session);
  const bill = { ...branch, name: 'Meralco', amount: 500, dueDate: businessDateIn(1) };
  const { id } = await office.own.billService.addBill(bill);
  await until(async () => (await told()).hasBill === true);

  const cashier = await hire(cloud, shop, 'cashier');
  const till = await openTill(undefined, { ...cashier, role: 'cashier' });
  await till.own.enterWorkplace({ ...session, userId: cashier.user, role: 'cashier' });
  let last = await told();
  await until(async () => {
    last = await told();
    return last.teller === cashier.user;
  });
  expect(last.hasBill).toBe(true);

  await office.own.billService.markPaid(branch, id, { paymentMethod: 'gcash' });
  await until(async () => (await told()).hasBill === false);
  await end();
}, 300_000);
