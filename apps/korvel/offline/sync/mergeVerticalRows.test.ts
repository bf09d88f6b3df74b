import { mergeVerticalRows, newestRows, type PulledVerticalRow } from './mergeVerticalRows';
import { emptyVerticalPosCache } from './verticalDefaults';
import { queueChanges } from './verticalQueue';
import type { VerticalPosCache, VerticalRecord } from './verticalRecords';

const eight = '2026-03-02T08:00:00.000Z';
const nine = '2026-03-02T09:00:00.000Z';

const row = (payload: VerticalRecord, changes: Partial<PulledVerticalRow> = {}): PulledVerticalRow => ({
  id: `row-${payload.id}`,
  entityType: 'menu_item',
  entityId: String(payload.id),
  operation: 'upsert',
  payload,
  changedAt: nine,
  ...changes,
});
const payload = (lists: Partial<VerticalPosCache>): VerticalPosCache => ({
  ...emptyVerticalPosCache(),
  ...lists,
});

test('the newest row of a record counts, by instants and not by texts', () => {
  const late = row({ id: 'tea', name: 'late' }, { id: '1', changedAt: '2026-03-02T17:30:00+08:00' });
  const early = row({ id: 'tea', name: 'early' }, { id: '2', changedAt: nine });
  const undated = row({ id: 'tea', name: 'undated' }, { id: '3', changedAt: '' });
  expect(newestRows([undated, early, late]).map(({ payload: { name } }) => name)).toEqual(['late']);
});

test('of two changes in one millisecond every device keeps the same', () => {
  const rows = [row({ id: 'tea', price: 20 }, { id: 'b' }), row({ id: 'tea', price: 22 }, { id: 'a' })];
  for (const order of [rows, [...rows].reverse()]) expect(newestRows(order)).toEqual([rows[0]]);
  for (const price of [20, 22]) {
    const current = payload({ menuItems: [{ id: 'tea', price }] });
    queueChanges('shop', payload({}), current, nine);
    expect(mergeVerticalRows('shop', current, rows).payload.menuItems).toEqual([{ id: 'tea', price: 20 }]);
  }
});

test('records that count their writes go by that count before any clock', () => {
  const type = { entityType: 'laundry_order' };
  const third = row({ id: 'o', revision: 3 }, { ...type, id: '1', changedAt: eight });
  const second = row({ id: 'o', revision: 2 }, { ...type, id: '2' });
  expect(newestRows([second, third])).toEqual([third]);
  const local = payload({ laundryOrders: [{ id: 'o', revision: 4 }] });
  expect(mergeVerticalRows('shop', local, [third]).payload).toBe(local);
});

test('pulled records replace, join and leave the lists', () => {
  const current = payload({ menuItems: [{ id: 'tea', price: 20 }, { id: 'cake' }, { id: 'rice' }] });
  const merged = mergeVerticalRows('shop', current, [
    row({ id: 'tea', price: 25 }),
    row({ id: 'soup' }),
    row({ id: 'cake' }, { operation: 'delete' }),
    row({ id: 'foreign', businessId: 'another shop' }),
  ]);
  expect(merged.payload.menuItems).toEqual([{ id: 'tea', price: 25 }, { id: 'rice' }, { id: 'soup' }]);
  expect(merged.payload.syncQueue).toEqual([]);
});

test('what the cloud sends again in another order of fields changes nothing', () => {
  const current = payload({ menuItems: [{ id: 'tea', price: 20, sizes: [{ name: 'L', extra: 5 }] }] });
  const again = row({ sizes: [{ extra: 5, name: 'L' }], price: 20, id: 'tea' });
  expect(mergeVerticalRows('shop', current, [again]).payload).toBe(current);
});

test('a record whose own change waits for upload is left alone', () => {
  const before = payload({ menuItems: [{ id: 'tea', price: 20 }] });
  const changed = payload({ menuItems: [{ id: 'tea', price: 22 }] });
  const current = { ...changed, syncQueue: queueChanges('shop', before, changed, eight) };
  const merged = mergeVerticalRows('shop', current, [row({ id: 'tea', price: 25 })]);
  expect(merged.payload).toBe(current);
  expect(merged.taken).toEqual([]);
});

test('an answer from before the own change was uploaded does not undo it', () => {
  const before = payload({});
  const current = payload({ menuItems: [{ id: 'tea', price: 22 }] });
  queueChanges('shop', before, current, nine); // uploaded meanwhile: the queue is empty again
  const outdated = row({ id: 'tea', price: 20 }, { changedAt: eight });
  expect(mergeVerticalRows('shop', current, [outdated]).payload).toBe(current);
});

test('an own change that the cloud already has no longer waits, and a newer one of another device wins', () => {
  const before = payload({});
  const changed = payload({ menuItems: [{ id: 'tea', price: 22 }, { id: 'rice' }] });
  const current = { ...changed, syncQueue: queueChanges('shop', before, changed, eight) };
  const own = row({ price: 22, id: 'tea' }, { id: '1', changedAt: eight });
  const merged = mergeVerticalRows('shop', current, [own, row({ id: 'tea', price: 25 }, { id: '2' })]);
  expect(merged.payload.menuItems).toEqual([{ id: 'tea', price: 25 }, { id: 'rice' }]);
  expect(merged.payload.syncQueue.map((entry) => entry.entityId)).toEqual(['rice']);
});
