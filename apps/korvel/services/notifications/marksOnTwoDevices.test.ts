/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, type TestBusiness } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./notificationCloud') as typeof import('./notificationCloud')),
  ...(require('@/apps/korvel/offline/notifications/notificationMarks') as typeof import('@/apps/korvel/offline/notifications/notificationMarks')),
  ...(require('@/apps/korvel/offline/notifications/notificationStores') as typeof import('@/apps/korvel/offline/notifications/notificationStores')),
});

let business: TestBusiness<ReturnType<typeof load>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
afterAll(() => business.end());

test('what is put aside on one phone is on the other, and an older mark brings nothing back', async () => {
  const { businessId, branchId } = business.session;
  const place = { businessId, branchId };
  const [phone, till] = [await business.openTill(), await business.openTill()];
  const clear = (device: typeof phone, minutesAgo: number, isOnlyRead = false) => {
    const at = new Date(Date.now() - minutesAgo * 60_000).toISOString();
    const dismissedBefore = isOnlyRead ? undefined : at;
    const mark = { ...place, readBefore: at, dismissedBefore, updatedAt: at };
    return device.own.notificationMarks
      .update((cache) => device.own.withScopeMark(cache, mark))
      .then(() => at);
  };
  const known = async (device: typeof phone) =>
    (await device.own.notificationMarks.load()).scopeStates[0]?.dismissedBefore;

  // What somebody has read, again and again, is not put aside.
  for (const minutesAgo of [180, 120, 90]) {
    await clear(phone, minutesAgo, true);
    await phone.own.exchangeMarks(place);
  }
  expect(await known(phone)).toBeUndefined();

  const newest = await clear(phone, 5);
  await phone.own.exchangeMarks(place);
  await clear(till, 60);
  await till.own.exchangeMarks(place);
  await phone.own.exchangeMarks(place);
  expect([await known(phone), await known(till)]).toEqual([newest, newest]);
  // Nobody else's marks are theirs.
  expect(
    await business.cloud.sql('select count(*)::integer as count from korvel_notification_scope_states'),
  ).toEqual([{ count: 1 }]);
});
