import { drawerOutbox, salesOutbox } from './operationalOutboxes';

jest.mock('@/platform/supabase', () => ({ supabase: null }));

const scope = { userId: 'u', businessId: 'b', branchId: 'r', role: 'cashier' as const };

test('sales go up one batch a pass, and the first refusal is told', async () => {
  const syncPending = jest.fn(async () => ({
    synced: 20,
    failed: 2,
    errors: ['Sale 7 has no total.', 'Sale 9 …'],
  }));
  const sales = salesOutbox({ getPendingCount: async () => 60, syncPending });
  expect(await sales.upload(scope, () => {})).toEqual({
    synced: 20,
    failed: 2,
    error: 'Sale 7 has no total.',
  });
  expect(syncPending).toHaveBeenCalledWith(expect.objectContaining({ maxBatches: 1 }));
});

test.each([
  [async () => ({ synced: true, pendingCount: 0 }), 1, undefined],
  [async () => ({ synced: false, pendingCount: 1 }), 0, 'Cashbox update will retry'],
  [async () => Promise.reject(new Error('timeout')), 0, 'Cashbox update will retry'],
])('the cash drawer %#', async (flushPendingCurrentDrawer, synced, error) => {
  const drawer = drawerOutbox({ getPendingCurrentCount: async () => 1, flushPendingCurrentDrawer });
  expect(await drawer.upload(scope, () => {})).toEqual({ synced, failed: 0, error });
});
