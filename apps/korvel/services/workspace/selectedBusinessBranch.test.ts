import { forgetAllStores } from '@/apps/korvel/offline/store/storeRegistry';
import {
  KORVEL_SELECTED_CONTEXT_KEY,
  readStoredSelectedBusinessId,
} from '@/apps/korvel/offline/workspace/selectedContextKey';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  getSelectedBusinessBranch,
  peekSelectedBusinessBranch,
  setSelectedBusinessBranch,
} from './selectedBusinessBranch';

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
  await setSelectedBusinessBranch({ userId: 'u', businessId: 'B', branchId: 'X', role: 'owner' });
  const elsewhere = { businessId: 'B', branchId: 'Y', role: 'owner' };
  testKeyValueStore.writeFromAnotherTab({ set: [[KORVEL_SELECTED_CONTEXT_KEY, JSON.stringify(elsewhere)]] });
  expect((await getSelectedBusinessBranch())?.branchId).toBe('X');
  expect(peekSelectedBusinessBranch()?.branchId).toBe('X');
  forgetAllStores();
  expect((await getSelectedBusinessBranch())?.branchId).toBe('Y');
});
