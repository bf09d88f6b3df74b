import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEntry } from '@/apps/korvel/offline/audit/types';
import { emptyTables } from '@/apps/korvel/offline/store/businessFile';
import { forgetAllStores } from '@/apps/korvel/offline/store/storeRegistry';
import { auditOutbox } from './auditOutbox';
import { mutationAuditService as trail } from './mutationAuditService';

const businessId = '11111111-1111-4111-8111-111111111111';
const branchId = '22222222-2222-4222-8222-222222222222';

let mockOnline = false;
let mockRole = 'owner';
const mockTaken: string[] = [];
const mockRefused = new Set<string>();
jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/cloud/openCloud', () => {
  async function upsert(rows: Array<{ event_key: string }>) {
    if (!mockOnline) return { error: { message: 'TypeError: Failed to fetch', code: '' }, status: 0 };
    const keys = rows.map((row) => row.event_key);
    if (keys.some((key) => mockRefused.has(key))) {
      return { error: { message: 'new row violates row-level security', code: '42501' }, status: 403 };
    }
    mockTaken.push(...keys);
    return { error: null, status: 201 };
  }
  return { openCloud: async () => ({ from: () => ({ upsert }) }) };
});
jest.mock('@/apps/korvel/offline/session/verifiedSession', () => ({
  loadVerifiedKorvelSession: async () => ({ role: mockRole }),
}));

const entry = (id: string, more: Partial<AuditEntry> = {}): AuditEntry => ({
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
const timeline = async (query = {}) =>
  (await trail.pageLocal({ businessId, branchId, ...query })).rows.map(({ id }) => id);

beforeEach(() => {
  jest.useFakeTimers();
  mockOnline = false;
  mockRole = 'owner';
  mockTaken.length = 0;
});

test('events recorded together all land, each once, also when the app is ended at once', async () => {
  const ids = Array.from({ length: 150 }, (_, index) => `e${index % 100}`);
  const recorded = await Promise.all(
    ids.map((id, index) => trail.record(entry(id, { summary: `${index}` }))),
  );
  forgetAllStores();
  expect(recorded.at(-1)).toMatchObject({ id: 'e49', summary: '49' });
  expect(new Set(await timeline({ limit: 1000 })).size).toBe(100);
  expect((await auditOutbox.health()).pendingCount).toBe(100);
});

test('what a full device refuses is stored with the next event', async () => {
  const save = jest.spyOn(auditEvents, 'save').mockRejectedValue(new Error('database or disk is full'));
  await trail.record(entry('a'));
  save.mockRestore();
  expect(await timeline()).toEqual([]);
  await trail.record(entry('b'));
  expect((await timeline()).sort()).toEqual(['a', 'b']);
});

test('a void without a network reaches the owner later; one that the cloud refuses holds up no other', async () => {
  mockRefused.add('bad');
  for (const id of ['first', 'bad', 'second']) await trail.record(entry(id));
  await trail.record(entry('at home', { businessId: 'local-business' }));
  await auditOutbox.flush();
  expect(await auditOutbox.health()).toMatchObject({ pendingCount: 3, lastError: 'Network request failed' });
  mockOnline = true;
  await auditOutbox.flush();
  expect(mockTaken).toEqual(['first', 'second']);
  expect(await auditOutbox.health()).toMatchObject({
    pendingCount: 1,
    lastError: 'new row violates row-level security · 42501',
  });
  forgetAllStores();
  expect(await timeline({ syncStatus: 'synced' })).toEqual(['second', 'first']);
  expect(await timeline({ syncStatus: 'pending', entityId: 'bad' })).toEqual(['bad']);
});

test('an owner’s monitoring phone sends nothing up', async () => {
  mockOnline = true;
  mockRole = 'owner_monitor';
  await trail.record(entry('a'));
  await auditOutbox.flush();
  expect(mockTaken).toEqual([]);
});

test('a reset branch leaves the trail', async () => {
  await trail.record(entry('kept', { branchId: 'market' }));
  await trail.record(entry('gone'));
  await emptyTables({ businessId, branchId });
  expect([await timeline(), await timeline({ branchId: 'market' })]).toEqual([[], ['kept']]);
  expect((await auditOutbox.health()).pendingCount).toBe(0);
});
