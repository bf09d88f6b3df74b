/*
 * Draws the workspace provider against the real settling, profile and device storage code, with
 * only the session and the cloud refresh replaced. A helper records a line for each render, so the
 * tests can judge the frames in between as well as the last one. They follow a workspace through a
 * change of branch, a page of another edition, a profile that arrives late, and a paired display
 * whose names have changed.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  loadVerifiedKorvelSession,
  markExplicitKorvelLogout,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import {
  refreshBusinessProfileFromCloud,
  saveBusinessProfile,
} from '@/apps/korvel/services/workspace/businessProfile';
import { setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { setSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openTestWebPage } from '@/platform/testing/webPage';
import { BusinessWorkspaceProvider, useBusinessWorkspace, useShopName } from './BusinessWorkspaceProvider';

/**
 * Jest lifts jest.mock above the imports and lets its factory use outer variables only if their
 * names begin with "mock". The hooks read this object at each call, so a test changes the session
 * by assigning to it before it renders.
 */
const mockAccess: { session?: KorvelSession; refreshAccess: () => void } = { refreshAccess: () => {} };
jest.mock('@/apps/korvel/components/session/KorvelAccessProvider', () => ({
  useKorvelAccess: () => mockAccess,
  useVerifiedKorvelSession: () => mockAccess.session,
}));
// The rest of the module stays real. A refresh answers with the profile that the device already
// has, unless a test replaces a single call.
jest.mock('@/apps/korvel/services/workspace/businessProfile', () => {
  const actual = jest.requireActual('@/apps/korvel/services/workspace/businessProfile');
  return { ...actual, refreshBusinessProfileFromCloud: jest.fn(actual.getBusinessProfile) };
});

const owner: KorvelSession = { userId: 'u', businessId: 'B', branchId: 'X', role: 'owner' };

/** Every workspace that a screen was drawn with, in order. */
async function watch() {
  // Keeps its identity for the whole test: the render callback pushes into this very array, so it
  // is emptied through its length and not replaced.
  const seen: string[] = [];
  const view = renderHook(
    () => {
      const workspace = useBusinessWorkspace();
      const { businessId, branchId, businessName, vertical, loading } = workspace;
      // While loading, the trade is written as "loading", so a provisional one is not taken for a
      // settled one.
      seen.push(`${businessId}/${branchId} ${businessName} ${loading ? 'loading' : vertical.id}`);
      return workspace;
    },
    { wrapper: BusinessWorkspaceProvider },
  );
  // An empty async act lets effects and the promises they started finish before a test looks at
  // the result.
  await act(async () => {});
  return { seen, ...view };
}

// The session object and the device mode outlast a test, and several tests change them.
beforeEach(async () => {
  mockAccess.session = owner;
  await setDeviceMode('auto');
});

test('screens have the right business on their first frame, and right after another choice', async () => {
  await saveBusinessProfile({ businessId: 'B', businessName: 'Kape' });
  await setSelectedBusinessBranch({
    userId: owner.userId,
    businessId: 'B',
    branchId: 'X',
    role: 'owner',
    businessVertical: 'cafe',
  });
  const { seen, result } = await watch();
  // A set with one entry proves that no frame differed: a single render with another name, trade
  // or loading state would add a second.
  expect(new Set(seen)).toEqual(new Set(['B/X Kape cafe']));
  await setSelectedBusinessBranch({
    userId: owner.userId,
    businessId: 'B',
    branchId: 'Y',
    role: 'owner',
    businessVertical: 'resto',
  });
  seen.length = 0;
  // The selection was stored above without telling the provider; it is read when refreshWorkspace
  // is called. The first frame after it must already be B/Y.
  await act(async () => result.current.refreshWorkspace());
  expect(new Set(seen)).toEqual(new Set(['B/Y Kape resto']));
  // It gets a name of its own.
  await act(async () => {
    await saveBusinessProfile({ businessId: 'B', branchReceipts: { Y: { businessName: 'Lugawan' } } });
  });
  // Nobody called refreshWorkspace here: the provider hears of the saved profile through its
  // subscription and settles again.
  expect(seen.at(-1)).toBe('B/Y Lugawan resto');
  const names = renderHook(() => [useShopName('X'), useShopName('Y')], {
    wrapper: BusinessWorkspaceProvider,
  });
  await act(async () => {});
  // Y is the current branch and takes the name of the workspace. X is looked up in the cached
  // profile, where the business's name still stands after a save that named only Y.
  expect(names.result.current).toEqual(['Kape', 'Lugawan']);
});

test('a café stays one in a browser that once opened the page of another edition', async () => {
  openTestWebPage('https://app.example/korvel?installedVertical=salon');
  // Without a session the address of the page decides the trade. Once somebody is signed in, the
  // trade of their branch must win, though the address is still the same.
  mockAccess.session = undefined;
  expect((await watch()).seen.at(-1)).toContain('salon');
  mockAccess.session = owner;
  await setSelectedBusinessBranch({
    userId: owner.userId,
    businessId: 'B',
    branchId: 'X',
    role: 'owner',
    businessVertical: 'cafe',
  });
  expect((await watch()).seen.at(-1)).toContain('cafe');
  mockAccess.session = { ...owner, role: 'cashier', businessVertical: 'cafe' };
  expect((await watch()).seen.at(-1)).toContain('cafe');
});

test('a café that only the cloud knows as one never opens as a shop', async () => {
  // Plays the cloud's answer for one call: the profile with its trade is saved on the device only
  // when the refresh runs, so nothing knows of the café on the first frame.
  jest
    .mocked(refreshBusinessProfileFromCloud)
    .mockImplementationOnce(async (businessId) =>
      saveBusinessProfile({ businessId, businessName: 'Kape', businessType: 'cafe' }),
    );
  const { seen } = await watch();
  expect(seen.at(0)).toBe('B/X Your Business loading');
  expect(seen.at(-1)).toBe('B/X Kape cafe');
  expect(seen.join()).not.toContain('retail');
});

/** A display of a business whose name has changed since the display was paired. */
async function pairDisplay() {
  // The session carries the old name and the snapshot below the new one: the difference that
  // looking up the names has to close.
  const session = { ...owner, role: 'cashier', businessName: 'Old name' } as const;
  mockAccess.session = session;
  await setDeviceMode('kitchen_display');
  await saveVerifiedKorvelSession(session, { pairedDeviceMode: 'kitchen_display' });
  await registerOwnerBusinessSnapshot({
    businessId: 'B',
    branchId: 'X',
    ownerUserId: 'u',
    ownerName: 'Ana',
    ownerEmail: '',
    businessName: 'New name',
    businessType: 'resto',
    branchName: 'Main',
    country: '',
    currency: '',
    timezone: '',
  });
}

test('whoever signs out while the present names are looked up stays signed out', async () => {
  await pairDisplay();
  // Not awaited on purpose: the sign-out has to fall into the time in which the names are still
  // being looked up. A lookup that then stored its renewed session would sign the display in
  // again.
  const looking = watch();
  await markExplicitKorvelLogout();
  await looking;
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test('a paired display learns the present names and stays paired', async () => {
  await pairDisplay();
  const { seen } = await watch();
  expect(seen.at(-1)).toBe('B/X New name resto');
  // The copy from which a pairing is recovered must learn the new name too, and keep its device
  // mode.
  const copy = await keyValueStore.getItem('korvel.session.paired_device.recovery.v1');
  expect(JSON.parse(copy ?? '{}')).toMatchObject({
    businessName: 'New name',
    pairedDeviceMode: 'kitchen_display',
  });
});
