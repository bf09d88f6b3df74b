import type { Employee } from '@/apps/korvel/offline/employees/types';
import {
  isPendingAccountPassword,
  loadPendingAccountSecret,
  saveLocalPasswordVerifier,
  savePendingAccountSecret,
  verifyLocalPassword,
} from '@/apps/korvel/services/session/login/offlinePassword';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { testSecureStore } from '@/platform/testing/secureStore';
import { sha256Hex } from '@/platform/values/crypto';
import {
  acceptBusinessInvitation,
  assertKnownAccountAllowed,
  assertKorvelAccountAllowed,
  getRememberMePreference,
  KorvelAuthBlockedError,
  listBusinessInvitations,
  queueBusinessInvitation,
  requestKorvelPasswordReset,
  resetKorvelPassword,
  revokeBusinessInvitation,
  setLocalAccountStatus,
} from './localAccounts';

let mockEmployees: Array<Partial<Employee>> = [];
jest.mock('@/apps/korvel/offline/employees/employeeCache', () => ({
  loadEmployeeCache: async () => ({ employees: mockEmployees }),
}));

const ana = { userId: 'ana-user', email: 'Ana@Store.ph', businessId: 'store', role: 'cashier' as const };
const record = { id: 'e1', email: 'ana@store.ph', businessId: 'store', status: 'active' };

beforeEach(() => {
  mockEmployees = [];
});

test.each([
  [{ accountStatus: 'active' }, 'suspended', true],
  [undefined, 'terminated', false],
  [{ accountStatus: 7 }, 'suspended', false],
  [{ employeeStatus: 'Suspended' }, 'active', true],
  [{ korvelAccountStatus: 'suspended' }, 'active', false],
])('the cloud says %j, the device "%s": let in %s', async (metadata, local, allowed) => {
  await setLocalAccountStatus(' Ana@Store.ph', local);
  const check = assertKorvelAccountAllowed('ana@store.ph', metadata);
  if (allowed) await check;
  else await expect(check).rejects.toThrow(KorvelAuthBlockedError);
});

test.each([
  ['nobody knows of an employee', [], true],
  ['the employee works here', [record], true],
  ['the employee was suspended', [{ ...record, status: 'suspended' }], false],
  [
    'the employee has left, known by the account alone',
    [{ id: 'e1', userAccountId: 'ana-user', businessId: 'store', status: 'resigned' }],
    false,
  ],
  [
    'the employee left one branch for another',
    [
      { ...record, status: 'resigned' },
      { ...record, id: 'e2' },
    ],
    true,
  ],
  ['the employee left another business', [{ ...record, businessId: 'cafe', status: 'terminated' }], true],
])('without the cloud, when %s: let in %s', async (_what, employees, allowed) => {
  mockEmployees = employees as Array<Partial<Employee>>;
  if (allowed) await assertKnownAccountAllowed(ana);
  else await expect(assertKnownAccountAllowed(ana)).rejects.toThrow(KorvelAuthBlockedError);
  await assertKnownAccountAllowed({ ...ana, role: 'owner' });
});

test('a suspension that the device has noted ends with a newer word on the employee, not with an older one', async () => {
  await setLocalAccountStatus('ana@store.ph', 'suspended');
  const updatedAt = (offset: number) => new Date(Date.now() + offset).toISOString();
  mockEmployees = [{ ...record, status: 'active', updatedAt: updatedAt(-60_000) }];
  await expect(assertKnownAccountAllowed(ana)).rejects.toThrow(KorvelAuthBlockedError);
  mockEmployees = [{ ...record, status: 'active', updatedAt: updatedAt(60_000) }];
  await assertKnownAccountAllowed(ana);
});

test('an invitation is accepted once, by whom it was meant for', async () => {
  const input = {
    email: ' Ana@Store.ph',
    businessId: 'store',
    branchIds: ['main'],
    role: 'cashier' as const,
  };
  const [first, second] = await Promise.all([queueBusinessInvitation(input), queueBusinessInvitation(input)]);
  expect(first.invitationId).not.toBe(second.invitationId);
  const id = first.invitationId;
  await expect(acceptBusinessInvitation(id, 'else@store.ph')).rejects.toThrow('not found on this device');
  expect(await acceptBusinessInvitation(id, 'ANA@store.ph')).toMatchObject({ status: 'accepted' });
  await expect(acceptBusinessInvitation(id, 'ana@store.ph')).rejects.toThrow('no longer active');
  expect(await revokeBusinessInvitation(id)).toBe(true);
  expect(await revokeBusinessInvitation('invite-x')).toBe(false);
  expect((await listBusinessInvitations()).map(({ status }) => status)).toEqual(['pending', 'revoked']);
});

test('what cannot work is refused before the cloud is asked', async () => {
  await expect(requestKorvelPasswordReset('  ')).rejects.toThrow('Enter your email.');
  await expect(resetKorvelPassword('1234567')).rejects.toThrow('at least 8 characters');
  expect(await getRememberMePreference()).toBe(true);
});

test.each([
  ['phone', true],
  ['browser', false],
])('the last password that opened this device opens it offline, on a %s', async (_device, isSecure) => {
  testSecureStore.setAvailable(isSecure);
  await saveLocalPasswordVerifier(' Ana@Store.ph ', 'sikreto 1');
  expect(await verifyLocalPassword('ana@store.ph', 'sikreto 1')).toBe(true);
  expect(await verifyLocalPassword('ana@store.ph', 'sikreto')).toBe(false);
  await saveLocalPasswordVerifier('ben@store.ph', 'sikreto 2');
  expect(await verifyLocalPassword('ana@store.ph', 'sikreto 1')).toBe(false);
});

test('a device without a secure store keeps no password, and no hash from which one is quickly guessed', async () => {
  testSecureStore.setAvailable(false);
  await savePendingAccountSecret('ana@store.ph', 'sikreto 1');
  await saveLocalPasswordVerifier('ana@store.ph', 'sikreto 1');
  const kept = Object.values(testKeyValueStore.contents()).flatMap((text) => JSON.parse(text));
  expect(kept).toHaveLength(2);
  for (const { salt, hash, password } of kept) {
    expect([password, hash.length]).toEqual([undefined, 64]);
    expect(hash).not.toBe(await sha256Hex(`${salt}:sikreto 1`));
  }
  expect(await loadPendingAccountSecret('ana@store.ph')).toBeNull();
  expect(await isPendingAccountPassword('ana@store.ph', 'sikreto 1')).toBe(true);
  expect(await isPendingAccountPassword('ana@store.ph', 'sikreto 2')).toBe(false);
});
