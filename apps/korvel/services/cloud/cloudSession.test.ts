import type { AuthUser } from '@supabase/supabase-js';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  isCloudUuid,
  isCloudWorkspaceScope,
  isPulledWorkspaceScope,
} from '@/apps/korvel/offline/sync/cloudScope';
import { hasMatchingSupabaseKorvelSession, speaksFor } from './cloudSession';

const mockStoredUser = jest.fn<Promise<string | null>, []>();
jest.mock('@/platform/cloud/storedAuthSession', () => ({
  readStoredAuthSession: async () => ({ user: { id: await mockStoredUser() } }),
}));

const id = (version: string, variant = 'a') => `0F8FAD5B-D9CB-${version}69F-${variant}165-70867728950E`;

test.each([
  ['local-business', false],
  ['', false],
  [undefined, false],
  [id('4'), true],
  [id('8'), true],
  [id('9'), false],
  [id('0'), false],
  [id('4', 'c'), false],
  [` ${id('4')}`, false],
])('%s is a cloud id: %s', (value, expected) => {
  expect(isCloudUuid(value)).toBe(expected);
});

test('both ids count, and the pull takes the older versions only', () => {
  expect(isCloudWorkspaceScope(id('7'), 'main-branch')).toBe(false);
  expect(isCloudWorkspaceScope(id('7'), id('4'))).toBe(true);
  expect(isPulledWorkspaceScope(id('7'), id('4'))).toBe(false);
});

test('work is pushed only in the name of who is signed in to the cloud here', async () => {
  const session: KorvelSession = { userId: id('4'), businessId: id('5'), branchId: id('5'), role: 'owner' };
  mockStoredUser.mockResolvedValue(id('4'));
  expect(await hasMatchingSupabaseKorvelSession(session)).toBe(true);
  expect(await hasMatchingSupabaseKorvelSession({ ...session, userId: id('5') })).toBe(false);
  expect(await hasMatchingSupabaseKorvelSession({ ...session, branchId: 'main-branch' })).toBe(false);
  mockStoredUser.mockRejectedValue(new Error('The store is locked.'));
  expect(await hasMatchingSupabaseKorvelSession(session)).toBe(false);
});

test.each<[string, Partial<KorvelSession>, boolean]>([
  ['its cashiers', {}, true],
  ['cashiers of another branch', { branchId: 'second' }, false],
  ['cashiers of another business on the device', { businessId: 'other' }, false],
  ['the owner', { role: 'owner' }, false],
])('a till speaks for %s', (_who, change, expected) => {
  const till = { id: 'till', app_metadata: { till: { businessId: 'shop', branchId: 'main' } } } as unknown;
  const ben: KorvelSession = { userId: 'ben', businessId: 'shop', branchId: 'main', role: 'cashier' };
  expect(speaksFor(till as AuthUser, { ...ben, ...change })).toBe(expected);
});
