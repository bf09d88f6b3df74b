import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { sayOfClock } from '@/apps/korvel/offline/store/believedClock';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { secureStore, testSecureStore } from '@/platform/testing/secureStore';
import {
  hasExplicitKorvelLogout,
  loadVerifiedKorvelSession,
  markExplicitKorvelLogout,
  renewVerifiedKorvelSession,
  saveVerifiedKorvelSession,
  updateOwnerMonitorSelectedBranch,
} from './verifiedSession';

const RECORD = 'korvel.session.verified.v1';
const MONITOR_COPY = 'korvel.session.owner_monitor.recovery.v1';
const PAIRED_COPY = 'korvel.session.paired_device.recovery.v1';

const cashier: KorvelSession = { userId: 'ana', businessId: 'store', branchId: 'main', role: 'cashier' };
const monitor: KorvelSession = { ...cashier, userId: 'lito', role: 'owner_monitor' };

const day = 24 * 60 * 60 * 1000;

beforeEach(async () => {
  jest.useFakeTimers({
    now: Date.parse('2026-01-05T08:00:00+08:00'),
    doNotFake: ['nextTick', 'setImmediate'],
  });
  await sayOfClock(true);
});
afterEach(() => jest.useRealTimers());

test.each([
  ['phone', true],
  ['browser', false],
])('one sign-in opens the app for 30 days without a network, on a %s', async (_device, hasSecureStore) => {
  testSecureStore.setAvailable(hasSecureStore);
  await saveVerifiedKorvelSession(cashier, { pairedDeviceMode: 'order_taker' });
  jest.setSystemTime(Date.now() + 30 * day - 1);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);

  jest.setSystemTime(Date.now() + 1);
  expect(await loadVerifiedKorvelSession()).toBeNull();
  // The clock was wrong, and somebody has put it right.
  jest.setSystemTime(Date.now() - day);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
});

test('a device that the cloud confirms now and then stays signed in; one that has lost touch does not', async () => {
  await saveVerifiedKorvelSession(cashier, { pairedDeviceMode: 'order_taker' });
  jest.setSystemTime(Date.now() + 29 * day);
  await renewVerifiedKorvelSession('somebody else');
  await renewVerifiedKorvelSession('ana');
  jest.setSystemTime(Date.now() + 29 * day);
  await secureStore.removeItem(RECORD);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
  jest.setSystemTime(Date.now() + day);
  await renewVerifiedKorvelSession('ana');
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test.each([
  ['months', 100],
  ['years', 4000],
])('a sign-in outlives a clock that was %s behind for a while', async (_, days) => {
  jest.setSystemTime(Date.parse('2026-06-01'));
  await sayOfClock(true);
  const today = Date.now();
  await saveVerifiedKorvelSession(cashier, { pairedDeviceMode: 'order_taker' });
  jest.setSystemTime(today - days * day);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
  await saveVerifiedKorvelSession(cashier, { pairedDeviceMode: 'order_taker' });
  jest.setSystemTime(today + 29 * day);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
  jest.setSystemTime(today + 30 * day);
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test('a clock that once ran ahead makes no sign-in endless', async () => {
  const today = Date.now();
  jest.setSystemTime(Date.parse('2099-01-01'));
  await saveVerifiedKorvelSession(cashier, { pairedDeviceMode: 'order_taker' });
  jest.setSystemTime(today);
  await sayOfClock(true);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
  jest.setSystemTime(today + 30 * day);
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test('a secure store that cannot be read keeps no paired device shut, and nobody from signing in', async () => {
  const rider: KorvelSession = { ...cashier, userId: 'lito' };
  await saveVerifiedKorvelSession(rider, { pairedDeviceMode: 'rider' });
  const reading = jest.spyOn(secureStore, 'getItem').mockRejectedValue(new Error('keystore'));
  expect(await loadVerifiedKorvelSession()).toMatchObject(rider);
  await saveVerifiedKorvelSession(cashier);
  await expect(loadVerifiedKorvelSession()).rejects.toThrow('keystore');
  reading.mockRestore();
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
});

test('a name is kept only for the business and the branch that it belongs to', async () => {
  await saveVerifiedKorvelSession({ ...cashier, businessName: 'Aling Nena', branchName: 'Palengke' });
  await saveVerifiedKorvelSession(cashier);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessName: 'Aling Nena',
    branchName: 'Palengke',
  });
  await saveVerifiedKorvelSession({ ...cashier, branchId: 'second' });
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    businessName: 'Aling Nena',
    branchName: undefined,
  });
  await saveVerifiedKorvelSession({ ...cashier, businessId: 'cafe', branchId: 'second' });
  expect(await loadVerifiedKorvelSession()).toMatchObject({ businessName: undefined, branchName: undefined });
});

test('a signed-out device stays so until the next complete sign-in', async () => {
  await saveVerifiedKorvelSession(cashier);
  await markExplicitKorvelLogout();
  expect(await loadVerifiedKorvelSession()).toBeNull();
  await saveVerifiedKorvelSession({ ...cashier, branchId: '' });
  expect(await hasExplicitKorvelLogout()).toBe(true);
  await saveVerifiedKorvelSession(cashier);
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
});

test('a watching owner comes back after the secure store was lost', async () => {
  await saveVerifiedKorvelSession(monitor);
  await secureStore.removeItem(RECORD);
  expect(await loadVerifiedKorvelSession()).toMatchObject(monitor);

  await saveVerifiedKorvelSession(cashier);
  expect(Object.keys(testKeyValueStore.contents())).not.toContain(MONITOR_COPY);
});

test('watching another branch makes the sign-in no younger', async () => {
  await saveVerifiedKorvelSession(monitor);
  jest.setSystemTime(Date.now() + 20 * day);
  await updateOwnerMonitorSelectedBranch('second', 'Second');
  expect(await loadVerifiedKorvelSession()).toMatchObject({ branchId: 'second', branchName: 'Second' });
  jest.setSystemTime(Date.now() + 10 * day);
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test('a session without a role that the app knows is none', async () => {
  await saveVerifiedKorvelSession({ ...cashier, role: 'emperor' as never }, { pairedDeviceMode: 'rider' });
  expect(await loadVerifiedKorvelSession()).toBeNull();
  expect(Object.keys(testKeyValueStore.contents())).not.toContain(PAIRED_COPY);
});
