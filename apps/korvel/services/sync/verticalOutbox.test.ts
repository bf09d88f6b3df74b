import { loadVerticalPosCache, updateVerticalPosCache } from '@/apps/korvel/offline/sync/verticalPosCache';
import type { WriteAnswer } from './splitRefusals';
import { pushVerticalQueue } from './verticalOutbox';

type Row = { entity_local_id: string; client_updated_at: string; payload: { price?: number } };
let mockAnswer: (rows: Row[]) => Promise<WriteAnswer>;
jest.mock('@/platform/supabase', () => ({
  supabase: { from: () => ({ upsert: (rows: Row[]) => mockAnswer(rows) }) },
}));

const ok: WriteAnswer = { error: null, status: 201 };
let requests: Row[][] = [];
beforeEach(() => {
  requests = [];
  mockAnswer = async (rows) => {
    requests.push(rows);
    return ok;
  };
});

const records = (count: number, name: string) =>
  Array.from({ length: count }, (_, index) => ({ id: `${name} ${index}` }));
const addWork = () =>
  updateVerticalPosCache('shop', (current) => ({
    ...current,
    menuItems: records(250, 'dish'),
    prepTickets: records(3, 'ticket'),
  }));
const waiting = async () => (await loadVerticalPosCache('shop')).syncQueue;

test('tickets go first and together, the rest in hundreds; a busy cloud fails one batch alone', async () => {
  await addWork();
  mockAnswer = async (rows) => {
    requests.push(rows);
    return requests.length === 3 ? { error: { message: 'Busy.', code: '57014' }, status: 500 } : ok;
  };
  expect(await pushVerticalQueue('shop')).toEqual({ synced: 153, failed: 100 });
  expect(requests.map((rows) => rows.length)).toEqual([3, 100, 100, 50]);
  const left = await waiting();
  expect(left).toHaveLength(100);
  expect(left[0]).toMatchObject({ status: 'failed', attempts: 1, lastError: 'Busy.' });
  expect(await pushVerticalQueue('shop')).toEqual({ synced: 100, failed: 0 });
});

test('without a connection nothing more is tried, and all of it keeps waiting', async () => {
  await addWork();
  mockAnswer = async (rows) => {
    requests.push(rows);
    throw new TypeError('Failed to fetch');
  };
  expect(await pushVerticalQueue('shop')).toEqual({ synced: 0, failed: 253 });
  expect(requests).toHaveLength(1);
  expect(await waiting()).toHaveLength(253);
});

test('an older change that failed gives way to the newer one, and keeps the time at which it was made', async () => {
  const setPrice = (price: number) =>
    updateVerticalPosCache('shop', (current) => ({ ...current, menuItems: [{ id: 'tea', price }] }));
  await setPrice(20);
  const [first] = await waiting();
  mockAnswer = async () => {
    // Changed once more while the first upload is under way.
    if ((await waiting()).length === 1) await setPrice(22);
    return { error: { message: 'Busy.', code: '57014' }, status: 500 };
  };
  await pushVerticalQueue('shop');
  expect((await waiting()).map((entry) => entry.payload.price)).toEqual([22]);
  await pushVerticalQueue('shop');
  mockAnswer = async (rows) => {
    requests.push(rows);
    return ok;
  };
  const [last] = await waiting();
  await pushVerticalQueue('shop');
  expect(requests).toMatchObject([[{ payload: { price: 22 }, client_updated_at: last?.createdAt }]]);
  expect(Date.parse(last?.createdAt ?? '')).toBeGreaterThan(Date.parse(first?.createdAt ?? ''));
  expect(await waiting()).toEqual([]);
});
