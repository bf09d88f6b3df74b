import type { KorvelRole, KorvelSession } from '@/apps/korvel/offline/session/records';
import { forgetAllStores } from '@/apps/korvel/offline/store/storeRegistry';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/services/session/verifiedSession';
import { keyValueStore } from '@/platform/keyValueStore';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  commitSelectedBusinessBranch,
  getSelectedBusinessBranch,
  KORVEL_SELECTED_CONTEXT_KEY,
  peekSelectedBusinessBranch,
  readStoredSelectedBusinessId,
  setSelectedBusinessBranch,
} from './selectedBusinessBranch';

const session = (role: KorvelRole): KorvelSession => ({ userId: 'u', businessId: 'B', branchId: 'X', role });

test('an unusable selection is removed, an unreadable one only ignored', async () => {
  await keyValueStore.setItem(KORVEL_SELECTED_CONTEXT_KEY, '{"businessId":"B","branchId":"X","role":"king"}');
  expect(await readStoredSelectedBusinessId()).toBe('B');
  expect(await getSelectedBusinessBranch()).toBeNull();
  expect(await keyValueStore.getItem(KORVEL_SELECTED_CONTEXT_KEY)).toBeNull();
});

test('a stored business type is read as its vertical', async () => {
  const stored = { businessId: 'B', branchId: 'X', role: 'cashier', businessVertical: 'Coffee Shop' };
  await keyValueStore.setItem(KORVEL_SELECTED_CONTEXT_KEY, JSON.stringify(stored));
  expect(await getSelectedBusinessBranch()).toEqual({ ...stored, businessVertical: 'cafe' });
});

test('a till stays in its branch while another tab of the browser moves on', async () => {
  await setSelectedBusinessBranch({ businessId: 'B', branchId: 'X', role: 'owner' });
  const elsewhere = { businessId: 'B', branchId: 'Y', role: 'owner' };
  testKeyValueStore.writeFromAnotherTab({ set: [[KORVEL_SELECTED_CONTEXT_KEY, JSON.stringify(elsewhere)]] });
  expect((await getSelectedBusinessBranch())?.branchId).toBe('X');
  expect(peekSelectedBusinessBranch()?.branchId).toBe('X');
  forgetAllStores();
  expect((await getSelectedBusinessBranch())?.branchId).toBe('Y');
});

// signed in as, asked for, held in the branch → who they are from then on, and the view they get
const cases: [KorvelRole, KorvelRole, KorvelRole[] | undefined, KorvelRole, KorvelRole][] = [
  ['cashier', 'owner', undefined, 'cashier', 'cashier'],
  ['cashier', 'owner', ['branch_sales_manager'], 'branch_sales_manager', 'branch_sales_manager'],
  ['owner', 'cashier', ['owner'], 'owner', 'cashier'],
  ['owner', 'owner', ['cashier'], 'cashier', 'cashier'],
  ['owner_monitor', 'owner', ['owner'], 'owner_monitor', 'owner_monitor'],
];

test.each(cases)('%s who asks for %s and holds %j is %s', async (own, role, heldRoles, verified, view) => {
  await saveVerifiedKorvelSession(session(own));
  // The session at hand is a preview of another role; it must not become the real one.
  const moved = { businessId: 'B', branchId: 'Y', role, heldRoles, branchName: ' North ' };
  const committed = await commitSelectedBusinessBranch(moved, session('customer_service'));
  expect(committed.session).toMatchObject({ branchId: 'Y', branchName: 'North', role: verified });
  expect(await loadVerifiedKorvelSession()).toMatchObject({ branchId: 'Y', role: verified });
  expect(await getSelectedBusinessBranch()).toMatchObject({ branchId: 'Y', role: view });
});
