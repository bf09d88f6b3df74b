/*
 * Checks that what a shared device stores stays with its account or business as people come and
 * go. Each test enters a workplace, reads or writes through the ordinary services, and enters
 * another to see what is found there. The middle two put a value under the bare key, without an
 * id, and follow who inherits it.
 */
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { backupNotices } from '@/apps/korvel/services/backup/backupNotices';
import { upsertRecord } from '@/apps/korvel/services/backup/backupRegistry';
import { storeEmail } from '@/apps/korvel/services/printing/google/googleAccount';
import {
  setInventoryResetPin,
  verifyInventoryResetPin,
} from '@/apps/korvel/services/settings/inventoryResetPinService';
import { isOwnerPinRequired, setOwnerPinRequirement } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { branchLists } from '@/apps/korvel/services/workspace/workspaceStores';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { enterWorkplace, leaveWorkplace } from './workplace';

const nena: KorvelSession = { userId: 'nena', businessId: 'cafe', branchId: 'main', role: 'owner' };
const ben: KorvelSession = { ...nena, userId: 'ben', businessId: 'shop' };

test('the next owner at a device has PIN rules and a Reset PIN of their own, and the first one finds hers', async () => {
  await enterWorkplace(nena);
  await setInventoryResetPin('97531');
  await setOwnerPinRequirement('voids', false);
  await leaveWorkplace();
  await enterWorkplace(ben);
  expect(await verifyInventoryResetPin('97531')).toEqual({ authorized: false, notSet: true });
  // Ben has stored nothing, so the rule falls back to asking for the PIN.
  expect(await isOwnerPinRequired('voids')).toBe(true);
  await setInventoryResetPin('1357');
  await leaveWorkplace();
  await enterWorkplace(nena);
  expect(await verifyInventoryResetPin('97531')).toEqual({ authorized: true });
  expect(await isOwnerPinRequired('voids')).toBe(false);
});

test.each([
  ['its only business', ['cafe', 'korvel-demo-cafe'], false],
  ['nobody where there are two', ['cafe', 'shop'], true],
])('what a device once kept for everybody belongs to %s', async (_, businesses, asks) => {
  // An empty list will do: a business counts as being on this device by the key of its branch
  // list. The practice business is left out, so the first row has one business, the second two
  // without a common known owner.
  for (const business of businesses) await branchLists.of(business).save([]);
  await keyValueStore.setItem('korvel.ownerPinPolicy.v1', JSON.stringify({ refunds: false }));
  await enterWorkplace(nena);
  expect(await isOwnerPinRequired('refunds')).toBe(asks);
  // Too late for Ben: in the first row the cafe has taken the value and the bare key is gone.
  await branchLists.of('shop').save([]);
  await enterWorkplace(ben);
  expect(await isOwnerPinRequired('refunds')).toBe(true);
});

test('what a device once kept for everybody holds in all businesses of the one owner who has them there', async () => {
  const bakery = { ...nena, businessId: 'bakery' };
  for (const { businessId } of [nena, bakery]) await branchLists.of(businessId).save([]);
  await keyValueStore.setItem('korvel.ownerPinPolicy.v1', JSON.stringify({ refunds: false }));
  // Both are entered before the first check, so that the device can know her as the owner of each;
  // one unknown owner would leave the value where it is.
  for (const session of [nena, bakery, nena]) await enterWorkplace(session);
  expect(await isOwnerPinRequired('refunds')).toBe(false);
  await enterWorkplace(bakery);
  expect(await isOwnerPinRequired('refunds')).toBe(false);
  // A shop that she opens later begins as any other.
  await enterWorkplace({ ...nena, businessId: 'market' });
  expect(await isOwnerPinRequired('refunds')).toBe(true);
});

test('whoever takes over a business hears that its backups have stopped: they went to the drive of the owner before', async () => {
  buildSettings.googleClientIds.web = 'client';
  // Nena's session is passed both times, so the change in the answer comes from who is signed in.
  const told = async () => (await backupNotices.list(nena, {} as never)).map(({ title }) => title);
  await enterWorkplace(nena);
  await storeEmail('nena@cafe.example');
  await upsertRecord({
    backupId: 'morning',
    businessId: 'cafe',
    createdAt: new Date().toISOString(),
    status: 'drive_synced',
    kind: 'full',
    verified: true,
    filename: 'morning.json',
    size: 1,
    recordCounts: {},
  });
  expect(await told()).toEqual([]);
  await leaveWorkplace();
  await enterWorkplace({ ...nena, userId: 'ana' });
  expect(await told()).toEqual(['Backups have stopped']);
});
