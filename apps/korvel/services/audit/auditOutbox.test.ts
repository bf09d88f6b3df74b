import { forgetAllStores } from '@/apps/korvel/offline/store/storeRegistry';
import { auditOutbox } from './auditOutbox';
import { mutationAuditService as trail } from './mutationAuditService';

const businessId = '11111111-1111-4111-8111-111111111111';
const branchId = '22222222-2222-4222-8222-222222222222';
const scope = { userId: 'ana', businessId, branchId, role: 'owner' } as const;

let mockOnline = false;
const mockTaken: string[] = [];
const mockRefused = new Set<string>();
jest.mock('@/platform/openCloud', () => ({
  openCloud: async () => ({
    from: () => ({
      async upsert(rows: Array<{ event_key: string }>) {
        if (!mockOnline) return { error: { message: 'TypeError: Failed to fetch', code: '' }, status: 0 };
        const keys = rows.map((row) => row.event_key);
        if (keys.some((key) => mockRefused.has(key))) {
          return { error: { message: 'new row violates row-level security', code: '42501' }, status: 403 };
        }
        mockTaken.push(...keys);
        return { error: null, status: 201 };
      },
    }),
  }),
}));
jest.mock('@/apps/korvel/services/session/korvelSession', () => ({ getKorvelSession: async () => null }));
jest.mock('@/apps/korvel/services/sync/mayUpload', () => ({ mayUpload: async () => true }));

const record = (id: string, more = {}) =>
  trail.record({
    id,
    eventType: 'sale.voided',
    module: 'POS',
    action: 'Sale voided',
    summary: id,
    businessId,
    branchId,
    entityType: 'transaction',
    entityId: id,
    actor: {},
    source: 'local_offline',
    ...more,
  });
const pass = () => auditOutbox.upload(scope, () => {});

beforeEach(() => {
  mockOnline = false;
  mockTaken.length = 0;
});

test('a void without a network reaches the owner later, also when the app was ended at once', async () => {
  await record('first', { createdAt: '2026-03-02T08:00:00Z' });
  await record('other branch', { branchId: businessId });
  // What the trail has not written yet is gone with the app.
  forgetAllStores();
  await record('second');
  await pass();
  expect(await auditOutbox.health(scope)).toMatchObject({ lastError: 'Network request failed' });
  mockOnline = true;
  expect(await pass()).toMatchObject({ synced: 2, failed: 0 });
  expect(mockTaken).toEqual(['first', 'second']);
  expect(await auditOutbox.health(scope)).toEqual({ pendingCount: 0, lastError: undefined });
  expect(await pass()).toBeUndefined();
});

test('an event that the cloud refuses holds up no other, and says why', async () => {
  mockRefused.add('bad');
  for (const id of ['bad', 'a', 'b', 'c']) await record(id);
  mockOnline = true;
  expect(await pass()).toMatchObject({ synced: 3, failed: 1 });
  expect(mockTaken.sort()).toEqual(['a', 'b', 'c']);
  expect(await auditOutbox.health(scope)).toEqual({
    pendingCount: 1,
    lastError: 'new row violates row-level security · 42501',
  });
});
