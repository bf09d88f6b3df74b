/*
 * Takes a business whose owner has no e-mail through its whole round: it is registered on the
 * device, listed, opened, left by a sign-out and opened again. The session is read back after the
 * moves, since returnToPasswordlessWorkspace has to build it from the stored record alone. The
 * second test starts from tills marked as disconnected and checks that coming back lifts that
 * mark.
 */
import { takeTillKey } from '@/apps/korvel/offline/devices/tillKeys';
import { signOutCurrentUser } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { isDeviceRemoved } from '@/apps/korvel/services/session/till/tillSignIn';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import {
  getOpenPasswordlessWorkspace,
  listPasswordlessWorkspaces,
  returnToPasswordlessWorkspace,
} from './passwordlessWorkspaces';

const store = {
  businessId: 'store',
  branchId: 'main',
  ownerUserId: 'nena',
  ownerName: 'Nena Cruz',
  ownerEmail: '',
  businessName: 'Aling Nena',
  businessType: 'retail',
  branchName: 'Palengke',
  country: 'Philippines',
  currency: 'PHP',
  timezone: 'Asia/Manila',
};

test('an owner without an e-mail signs out and finds the way back, also without a network', async () => {
  await registerOwnerBusinessSnapshot(store);
  // This copy has an e-mail, so the filter on ownerEmail drops it and the list is left with one
  // business.
  await registerOwnerBusinessSnapshot({ ...store, businessId: 'cafe', ownerEmail: 'ben@cafe.ph' });
  const [business, ...others] = await listPasswordlessWorkspaces();
  expect(others).toEqual([]);
  if (!business) throw new Error('The business is gone.');

  await returnToPasswordlessWorkspace(business);
  expect(await getOpenPasswordlessWorkspace()).toMatchObject({ businessId: 'store' });
  await signOutCurrentUser();
  expect(await getKorvelSession()).toBeNull();
  // With no session there is no businessId to compare with, so the search finds nothing and gives
  // null.
  expect(await getOpenPasswordlessWorkspace()).toBeNull();

  await returnToPasswordlessWorkspace(business);
  // The first name is cut from "Nena Cruz", and the branch comes from the defaults of the record.
  expect(await getKorvelSession()).toMatchObject({
    userId: 'nena',
    firstName: 'Nena',
    role: 'owner',
    branchId: 'main',
    branchName: 'Palengke',
  });
});

test('an owner without an e-mail is back for good on a device that was disconnected', async () => {
  const business = await registerOwnerBusinessSnapshot(store);
  // Only the business id is handed to letHolderStay, so a second branch is marked besides the one
  // that opens.
  for (const branchId of ['main', 'plaza']) {
    await takeTillKey(
      { businessId: 'store', branchId },
      { id: branchId, secret: 'any', businessId: 'store', isDisconnected: true },
    );
  }
  expect(await isDeviceRemoved(await returnToPasswordlessWorkspace(business))).toBe(false);
});
