import type { AuditEntry } from '@/apps/korvel/offline/audit/records';
import { businessModuleLedgerStore as ledger } from '@/apps/korvel/offline/store/businessModuleLedgerStore';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { forgetAllStores, registeredStores } from '@/apps/korvel/offline/store/storeRegistry';
import { keyValueStore } from '@/platform/keyValueStore';
import { mutationAuditService as trail } from './mutationAuditService';

const B = '11111111-1111-4111-8111-111111111111';
const BR = '22222222-2222-4222-8222-222222222222';
const KEY = 'korvel.mutation_audit.v1';

const mockUpsert = jest.fn();
const mockRows = jest.fn();
let mockRole = 'owner';
jest.mock('@/platform/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/supabase', () => {
  const query = { select: () => query, eq: () => query, order: () => query, limit: () => mockRows() };
  return { supabase: { from: () => ({ upsert: (...args: unknown[]) => mockUpsert(...args), ...query }) } };
});
jest.mock('@/apps/korvel/services/session/korvelSession', () => ({
  getKorvelSession: async () => ({ role: mockRole }),
}));
jest.mock('@/apps/korvel/services/sync/cloudSession', () => ({
  hasMatchingSupabaseKorvelSession: async () => true,
}));

const entry = (id: string, more: Partial<AuditEntry> = {}): AuditEntry => ({
  id,
  eventType: 'customer.deleted',
  module: 'Customers',
  action: 'Customer deleted',
  summary: id,
  businessId: B,
  branchId: BR,
  entityType: 'customer',
  entityId: 'nena',
  actor: {},
  source: 'local_offline',
  outcome: 'success',
  ...more,
});
const stored = async () =>
  JSON.parse((await keyValueStore.getItem(KEY)) ?? '[]').map((event: AuditEntry) => event.id);
const idsOf = (events: readonly { id?: string }[]) => events.map(({ id }) => id);

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  mockUpsert.mockReset().mockResolvedValue({ error: { message: 'down' } });
  mockRows.mockReset().mockResolvedValue({ data: null, error: { message: 'down' } });
  mockRole = 'owner';
});
afterEach(() => jest.useRealTimers());

test('events recorded together all land, each once, in one write', async () => {
  await keyValueStore.setItem(KEY, JSON.stringify([{ ...entry('before'), createdAt: '2026-03-01' }]));
  const write = jest.spyOn(keyValueStore, 'write');
  const published = jest.spyOn(cacheAsideService, 'publish');
  await Promise.all(['a', 'b', 'a', 'c'].map((id) => trail.record(entry(id, { summary: 'first' }))));
  expect(await trail.record(entry('a', { summary: 'again' }))).toMatchObject({ summary: 'first' });
  expect(published).toHaveBeenCalledTimes(3);
  await jest.advanceTimersByTimeAsync(400);
  expect(write.mock.calls.filter(([changes]) => changes.set?.[0]?.[0] === KEY)).toHaveLength(1);
  expect(await stored()).toEqual(['c', 'b', 'a', 'before']);
  expect(idsOf((await trail.pageLocal({ businessId: B, branchId: BR })).rows)).toEqual([
    'c',
    'b',
    'a',
    'before',
  ]);
});

test('a full device and an unreadable trail fail no record and lose no event', async () => {
  await trail.record(entry('old'));
  await jest.advanceTimersByTimeAsync(400);
  forgetAllStores();
  const read = jest.spyOn(keyValueStore, 'getItem').mockRejectedValue(new Error('disk I/O error'));
  await trail.record(entry('a'));
  await jest.advanceTimersByTimeAsync(400);
  read.mockRestore();
  const write = jest.spyOn(keyValueStore, 'write').mockRejectedValue(new Error('database or disk is full'));
  await trail.record(entry('b'));
  await jest.advanceTimersByTimeAsync(400);
  write.mockRestore();
  expect(await stored()).toEqual(['old']);
  await trail.record(entry('c'));
  await jest.advanceTimersByTimeAsync(400);
  expect(await stored()).toEqual(['c', 'b', 'a', 'old']);
});

test('the timeline has every event again once trail and ledger can be read and written', async () => {
  const timeline = async () => idsOf((await trail.pageLocal({ businessId: B, branchId: BR })).rows);
  await keyValueStore.setItem(KEY, JSON.stringify([{ ...entry('before'), createdAt: '2026-03-01' }]));
  const getItem = keyValueStore.getItem;
  const read = jest.spyOn(keyValueStore, 'getItem').mockImplementation(async (key) => {
    if (key === KEY) throw new Error('disk I/O error');
    return getItem(key);
  });
  await expect(timeline()).rejects.toThrow('disk I/O error');
  read.mockRestore();
  expect(await timeline()).toEqual(['before']);

  jest.spyOn(ledger, 'upsert').mockRejectedValueOnce(new Error('unable to open database file'));
  await trail.record(entry('a'));
  expect(await timeline()).toEqual(['a', 'before']);
});

test('what the cloud takes is synced; the rest waits for the sales batch, oldest first', async () => {
  mockUpsert.mockResolvedValueOnce({ error: null });
  await trail.record(entry('taken'));
  await jest.advanceTimersByTimeAsync(0);
  for (let count = 0; count < 30; count += 1) await trail.record(entry(`e${count}`));
  await trail.record(entry('at home', { businessId: 'local-business' }));
  expect(await trail.getPendingCount()).toBe(30);
  const pending = idsOf(await trail.listPending(100));
  expect([pending.length, pending[0]]).toEqual([25, 'e0']);
  await trail.markSynced(['e0', 'unknown']);
  expect(await trail.getPendingCount()).toBe(29);
  const page = await trail.pageLocal({ businessId: B, branchId: BR, syncStatus: 'synced' });
  expect(idsOf(page.rows)).toEqual(['taken', 'e0']);
});

test('an owner’s monitoring phone sends nothing up', async () => {
  mockRole = 'owner_monitor';
  await trail.record(entry('a'));
  await jest.advanceTimersByTimeAsync(0);
  expect(mockUpsert).not.toHaveBeenCalled();
});

test('the timeline joins both sides, the cloud’s word on an event last, and survives without a network', async () => {
  await trail.record(entry('shared', { summary: 'here' }));
  jest.setSystemTime(new Date('2026-03-02T09:00:00Z'));
  await trail.record(entry('later'));
  const row = (event_key: string, created_at: string) => ({
    event_key,
    created_at,
    summary: 'cloud',
    payload: null,
  });
  const data = [row('other device', '2026-03-02T08:30:00+00:00'), row('shared', '2026-03-02T08:00:00+00:00')];
  mockRows.mockResolvedValueOnce({ data, error: null });
  for (const _ of ['online', 'offline']) {
    const events = await trail.list(B, BR);
    expect(events.map(({ id, summary }) => [id, summary])).toEqual([
      ['later', 'later'],
      ['other device', 'cloud'],
      ['shared', 'cloud'],
    ]);
  }
});

test('a reset branch leaves the trail, also its events of the last moment; examples go by their prefix', async () => {
  await trail.record(entry('kept', { branchId: 'market' }));
  await jest.advanceTimersByTimeAsync(400);
  await trail.record(entry('just now'));
  for (const store of registeredStores()) await store.empty({ businessId: B, branchId: BR });
  forgetAllStores();
  await jest.advanceTimersByTimeAsync(400);
  expect(await stored()).toEqual(['kept']);

  await trail.record(entry('korvel-demo:1'));
  expect(await trail.removeByIdPrefix(B, BR, 'korvel-demo:')).toBe(1);
  await jest.advanceTimersByTimeAsync(400);
  expect(await stored()).toEqual(['kept']);
  expect((await trail.pageLocal({ businessId: B, branchId: BR })).rows).toEqual([]);
});

test('the device keeps the newest 5,000; older ones stay in the ledger', async () => {
  const full = Array.from({ length: 5000 }, (_, index) => ({
    ...entry(`e${index}`),
    createdAt: `2026-01-01T00:00:00.${index}`,
  }));
  await keyValueStore.setItem(KEY, JSON.stringify(full));
  await trail.pageLocal({ businessId: B, branchId: BR });
  await trail.record(entry('newest'));
  await jest.advanceTimersByTimeAsync(400);
  const ids = await stored();
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([5000, 'newest', 'e4998']);
  const ledger = registeredStores().find(({ name }) => name === 'ledger');
  let rows = 0;
  let after: string | undefined;
  do {
    const page = await ledger?.copyOut?.(after);
    rows += page?.rows.length ?? 0;
    after = page?.next ?? undefined;
  } while (after);
  expect(rows).toBe(5001);
});
