/*
 * Runs the real queue and uploader against a mocked cloud, sign-in and reset epoch. Changing the
 * cache puts entries in the queue, pushVerticalQueue sends them, and the tests compare the
 * requests made with what is left waiting. The mock variables are shared by all tests and set anew
 * before each, and the clock is faked so that times and retries are under control.
 */
import {
  loadVerticalPosCache,
  updateVerticalPosCache,
  updateVerticalPosSyncQueue,
} from '@/apps/korvel/offline/sync/verticalPosCache';
import { pauseUploads } from './operationalSyncSignal';
import { pushVerticalQueue } from './verticalOutbox';

type Row = { entity_local_id: string; client_updated_at: string; payload: { price?: number } };
type Answer = { error: { message: string; code?: string } | null; status: number };
/**
 * Jest lifts jest.mock above the imports and lets its factories use outer variables only if their
 * names begin with mock. They are read at call time, so a test can change them midway.
 */
let mockAnswer: (rows: Row[]) => Promise<Answer>;
let mockUserId: string | null;
let mockResetEpoch: number;
jest.mock('@/platform/storedAuthSession', () => ({ readStoredAuthUserId: async () => mockUserId }));
jest.mock('@/platform/supabase', () => ({
  supabase: {
    from: () => ({ upsert: (rows: Row[]) => mockAnswer(rows) }),
    rpc: () => ({ throwOnError: async () => ({ data: { resetEpoch: mockResetEpoch } }) }),
  },
}));

const SHOP = '11111111-1111-4111-8111-111111111111';
const BRANCH = '22222222-2222-4222-8222-222222222222';
const ok: Answer = { error: null, status: 201 };
const busy: Answer = { error: { message: 'Busy.', code: '57014' }, status: 500 };
let requests: string[][] = [];
let answers: Record<number, Answer> = {};

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  requests = [];
  answers = {};
  mockUserId = 'ana';
  mockResetEpoch = 0;
  mockAnswer = async (rows) => {
    // Recorded before the lookup, so answers are keyed by request number from 1: { 2: busy } fails
    // the second request.
    requests.push(rows.map((row) => row.entity_local_id));
    return answers[requests.length] ?? ok;
  };
});
afterEach(() => jest.useRealTimers());

const records = (count: number, name: string) =>
  Array.from({ length: count }, (_, index) => ({ id: `${name} ${index}` }));
const addWork = () =>
  updateVerticalPosCache(SHOP, (current) => ({
    ...current,
    menuItems: records(250, 'dish'),
  }));
const setPrice = (price: number) =>
  updateVerticalPosCache(SHOP, (current) => ({ ...current, menuItems: [{ id: 'tea', price }] }));
const waiting = async () => (await loadVerticalPosCache(SHOP)).syncQueue;

test('changes go up in hundreds; a busy cloud fails one batch alone', async () => {
  await addWork();
  answers = { 2: busy };
  // The 250 entries make batches of 100, 100 and 50. The second is refused and the third still
  // goes, which gives 150 synced and 100 failed.
  expect(await pushVerticalQueue(SHOP)).toEqual({ synced: 150, failed: 100 });
  expect(requests.map((rows) => rows.length)).toEqual([100, 100, 50]);
  const left = await waiting();
  expect(left).toHaveLength(100);
  expect(left[0]).toMatchObject({ status: 'failed', attempts: 1, lastError: 'Busy. · 57014' });
  // The faked clock stands still until moved, and the failed batch is due again only after a wait.
  jest.advanceTimersByTime(2000);
  expect(await pushVerticalQueue(SHOP)).toEqual({ synced: 100, failed: 0 });
});

test('without a connection nothing more is tried, and all of it keeps waiting', async () => {
  await addWork();
  // Status 0 means that no HTTP answer came at all, so the other two batches are not tried.
  answers = { 1: { error: { message: 'TypeError: Load failed', code: '' }, status: 0 } };
  await pushVerticalQueue(SHOP);
  expect(requests).toHaveLength(1);
  expect(await waiting()).toHaveLength(250);
});

test('of several changes of a record the last goes up alone, with the time at which it was made', async () => {
  await setPrice(20);
  await setPrice(22);
  const sent: Row[] = [];
  mockAnswer = async (rows) => {
    sent.push(...rows);
    // Changed once more while the upload is under way.
    if (sent.length === 1) await setPrice(25);
    return sent.length === 1 ? busy : ok;
  };
  const last = async () => (await waiting()).at(-1)?.createdAt;
  const second = await last();
  await pushVerticalQueue(SHOP);
  expect(sent.map((row) => row.payload.price)).toEqual([22, 25]);
  expect(sent[0]?.client_updated_at).toBe(second);
  expect(await waiting()).toEqual([]);
});

test('a sign-in that ends during the upload costs no entry its turn', async () => {
  await addWork();
  mockAnswer = async (rows) => {
    requests.push(rows.map((row) => row.entity_local_id));
    // The user is gone by the time the 401 arrives. The entries must stay pending, not failed, and
    // the second push sends nothing.
    mockUserId = null;
    return { error: { message: 'permission denied for table', code: '42501' }, status: 401 };
  };
  await pushVerticalQueue(SHOP);
  await pushVerticalQueue(SHOP);
  expect(requests).toHaveLength(1);
  expect((await waiting()).filter((entry) => entry.status === 'pending')).toHaveLength(250);
});

test('nothing goes up while a branch is being reset, and all of it afterwards', async () => {
  await setPrice(20);
  pauseUploads(true);
  await pushVerticalQueue(SHOP);
  expect(requests).toEqual([]);
  pauseUploads(false);
  await pushVerticalQueue(SHOP);
  expect(requests).toEqual([['tea']]);
});

test('what a branch had before another device reset it does not come back', async () => {
  mockResetEpoch = 1;
  await updateVerticalPosCache(SHOP, (current) => ({
    ...current,
    laundryOrders: [{ id: 'old', branchId: BRANCH }],
  }));
  await pushVerticalQueue(SHOP);
  expect(requests).toEqual([]);
  // Empties the queue of the old order, so that only the next change is tested. The tea names no
  // branch, so the reset does not hold it back.
  await updateVerticalPosSyncQueue(SHOP, () => []);
  await setPrice(20);
  await pushVerticalQueue(SHOP);
  expect(requests).toEqual([['tea']]);
});
