/*
 * Checks where somebody lands after a cloud sign-in, from what this device has stored about
 * invitations and a begun sign-up. The tests write both invitation lists straight into the
 * key-value store and then compare the destination, or the route made from it.
 */
import {
  clearPendingOwnerSignup,
  savePendingOwnerSignup,
} from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { resolvePostAuthDestination, routeOfDestination } from './postAuthDestination';

const local = (email: string, status = 'pending', branchIds = ['b1']) => ({
  invitationId: `local-${status}`,
  email,
  status,
  branchIds,
  businessId: 'biz',
  role: 'cashier',
});
/**
 * Its branch is b2 where the other list has b1, so the route shows which list an invitation was
 * taken from.
 */
const employee = (email: string) => ({
  id: 'employee-1',
  email,
  status: 'pending',
  businessId: 'biz',
  branchId: 'b2',
  role: 'cashier',
});

async function keep(locals: unknown, employees: unknown[] = []) {
  await keyValueStore.setItem('korvel.auth.invitations.v1', JSON.stringify(locals));
  await keyValueStore.setItem('korvel.employeeInvitations.cache.v1', JSON.stringify(employees));
}

// Each row gives a name, the two stored lists, and the invitation id and branch expected in the
// route; a null id expects the no-account page. In the last row the first list has an entry
// without an email: the failed search counts as no invitation there, and the second list is still
// read.
test.each([
  ['one written in other letters', [local(' Ana@Store.PH ')], [], 'local-pending', 'b1'],
  ['a used one', [local('ana@store.ph', 'accepted')], [], null, null],
  ['a revoked one', [local('ana@store.ph', 'revoked')], [], null, null],
  ["somebody else's", [local('ben@store.ph')], [employee('cora@store.ph')], null, null],
  ["the owner's and the team's", [local('ana@store.ph')], [employee('ana@store.ph')], 'local-pending', 'b1'],
  ['one of the whole business', [local('ana@store.ph', 'pending', [])], [], 'local-pending', ''],
  [
    "the team's beside a broken list",
    [{ status: 'pending' }],
    [employee('ANA@store.ph')],
    'employee-1',
    'b2',
  ],
])('an invitation on this device: %s', async (_, locals, employees, id, branch) => {
  await keep(locals, employees);
  const route = routeOfDestination(await resolvePostAuthDestination('ana', 'Ana@store.ph'));
  expect(route).toBe(
    id
      ? `/korvel/accept-invitation?invitationId=${id}&email=ana%40store.ph&businessId=biz&branchId=${branch}&role=cashier`
      : '/korvel/no-account?email=Ana%40store.ph',
  );
});

test('a sign-up that was begun here goes before an invitation; without an email there is none', async () => {
  // The entry with an empty email would match an empty address if the lists were searched, which
  // proves that the search is left out.
  await keep([local('ana@store.ph'), local('')]);
  expect(await resolvePostAuthDestination('ana', '')).toEqual({ type: 'no_account', email: '' });
  await savePendingOwnerSignup({ ownerName: 'Ana', businessName: 'Kape', businessType: 'cafe' });
  expect(await resolvePostAuthDestination('ana', 'ana@store.ph')).toEqual({ type: 'provisioning' });
  await clearPendingOwnerSignup();
  // The invitation was stored all along, so it shows again as soon as the sign-up is cleared.
  expect(await resolvePostAuthDestination('ana', 'ana@store.ph')).toMatchObject({ type: 'invite' });
});
