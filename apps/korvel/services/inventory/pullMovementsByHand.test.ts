import { randomUUID } from 'node:crypto';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { openCloud } from '@/platform/cloud/openCloud';
import { pullMovementsByHand } from './pullMovements';

jest.mock('@/platform/cloud/openCloud', () => ({ openCloud: jest.fn() }));

const branch = { businessId: randomUUID(), branchId: randomUUID() };
const START = Date.parse('2026-03-10T01:00:00.000Z');

afterEach(() => jest.useRealTimers());

test('what was counted is fetched until nothing can be under way any more, and not with every later sale', async () => {
  const at = (seconds: number) => new Date(START + seconds * 1000).toISOString();
  const written: Array<{ record_payload: { id: string }; updated_at: string }> = [];
  const write = (id: string, updated_at: string) => {
    const movement = { ...branch, id, productId: id, type: 'damaged', quantityDelta: -1 };
    written.unshift({
      record_payload: { ...movement, createdAt: at(0), updatedAt: at(0) } as never,
      updated_at,
    });
  };
  let fetched = 0;
  const query = {
    gt: (_column: string, time: string) => {
      const data = written.filter(({ updated_at }) => updated_at > time);
      fetched = data.length;
      data.sort((a, b) => b.updated_at.localeCompare(a.updated_at));
      const answer = { order: () => answer, limit: () => answer, throwOnError: async () => ({ data }) };
      return answer;
    },
    ...Object.fromEntries(['from', 'select', 'eq', 'in'].map((step) => [step, () => query])),
  };
  jest.mocked(openCloud).mockResolvedValue(query as never);
  const fetchAfter = async (seconds: number) => {
    jest.useFakeTimers({
      now: START + seconds * 1000,
      doNotFake: ['setTimeout', 'setImmediate', 'nextTick'],
    });
    await pullMovementsByHand(branch);
    return fetched;
  };

  write('rice', at(0));
  expect(await fetchAfter(1)).toBe(1);
  // Begun before the other, and written after it.
  write('sugar', at(-20));
  expect([await fetchAfter(30), await fetchAfter(90), await fetchAfter(91)]).toEqual([2, 2, 0]);
  write('salt', at(100));
  expect(await fetchAfter(101)).toBe(1);
  expect(await stockMovements.count(branch)).toBe(3);
});
