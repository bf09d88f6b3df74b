/*
 * Runs the cache through updates, merges and purges and checks the records and the upload queue
 * that come out. An update queues the records it changed under a time later than the payload's
 * last one, whatever the device clock says, because the idempotency keys contain that time. Merges
 * and purges queue nothing new. The tests share the business 'shop' and expect to start with
 * nothing stored.
 */
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  loadVerticalPosCache,
  mergeVerticalPosProjection,
  purgeVerticalPosBranchScope,
  updateVerticalPosCache,
  updateVerticalPosSyncQueue,
} from './verticalPosCache';
import type { VerticalPosCache } from './verticalRecords';

/**
 * Drops the former tea before adding the new one, so repeated calls leave a single tea with the
 * latest price.
 */
const setPrice = (price: number) => (current: VerticalPosCache) => ({
  ...current,
  menuItems: [{ id: 'tea', price }, ...current.menuItems.filter((item) => item.id !== 'tea')],
});

afterEach(() => {
  // A frozen clock or a spy left in place would carry over into the next test.
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('two changes of one record in one millisecond are two changes', async () => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  // Both calls start before either has finished and see the same frozen millisecond. The second
  // must still work on the result of the first, and its time must move on, or the two keys would
  // be equal.
  await Promise.all([
    updateVerticalPosCache('shop', setPrice(20)),
    updateVerticalPosCache('shop', setPrice(22)),
  ]);
  const { menuItems, syncQueue } = await loadVerticalPosCache('shop');
  expect(menuItems).toEqual([{ id: 'tea', price: 22 }]);
  expect(new Set(syncQueue.map((entry) => entry.idempotencyKey)).size).toBe(2);
});

test.each([
  ['set back by a day', '2026-03-01T08:00:00Z'],
  ['lost with an empty battery', '1970-01-01T00:00:00Z'],
])('a clock %s does not make the newer change the older one', async (_, wrongTime) => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  await updateVerticalPosCache('shop', setPrice(20));
  // The merged time is 90 minutes ahead of the frozen clock, so the next change has to come after
  // 09:30, not after 08:00.
  await mergeVerticalPosProjection('shop', (current) => ({
    ...current,
    laundryOrders: [{ id: 'from another device' }],
    updatedAt: '2026-03-02T09:30:00.000Z',
  }));
  jest.setSystemTime(new Date(wrongTime));
  const { syncQueue } = await updateVerticalPosCache('shop', setPrice(25));
  // The pattern leaves room for up to nine milliseconds past the merged time: the new time
  // continues from the stored one and ignores the wrong clock.
  expect(syncQueue.at(-1)?.createdAt).toMatch(/^2026-03-02T09:30:00\.00\dZ$/);
});

test('a record from a clock that ran weeks ahead can be changed again', async () => {
  jest.useFakeTimers({ now: new Date('2026-04-20T08:00:00Z') });
  const [ahead] = (await updateVerticalPosCache('shop', setPrice(20))).syncQueue;
  // The clock goes back seven weeks, while the stored payload keeps its April time.
  jest.setSystemTime(new Date('2026-03-02T08:00:00Z'));
  const { syncQueue } = await updateVerticalPosCache('shop', setPrice(25));
  expect(Date.parse(syncQueue.at(-1)?.createdAt ?? '')).toBeGreaterThan(Date.parse(ahead?.createdAt ?? ''));
});

test('a change announces what it touches; a merge queues nothing, and without a difference does nothing', async () => {
  const publish = jest.spyOn(cacheAsideService, 'publish').mockImplementation(() => {});
  await updateVerticalPosCache('shop', (current) => ({
    ...current,
    recipes: [{ id: 'r', status: 'active' }],
  }));
  // A recipe adds products and inventory to the two domains that are announced with each change.
  expect(publish.mock.calls).toEqual([[['operations', 'reports', 'products', 'inventory']]]);
  await mergeVerticalPosProjection('shop', setPrice(20));
  // The menu changed here too, but the extra domains are derived from queued entries, and a merge
  // has none.
  expect(publish).toHaveBeenLastCalledWith(['operations', 'reports']);
  publish.mockClear();
  // Handing back the very same object is what counts as no difference; an equal copy would be
  // saved and announced.
  const merged = await mergeVerticalPosProjection('shop', (current) => current);
  expect(merged.syncQueue).toHaveLength(1);
  expect(publish).not.toHaveBeenCalled();
});

test('a deletion that a service queues itself takes the time of its update', async () => {
  const added = await updateVerticalPosCache('shop', setPrice(20));
  const [upsert] = added.syncQueue;
  if (!upsert) throw new Error('nothing was queued');
  // The appended entry is a copy of the upsert, with its old time and key. Both have to be
  // renewed, or the deletion would not come after the change it undoes.
  const removed = await updateVerticalPosCache('shop', (current) => ({
    ...current,
    menuItems: [],
    syncQueue: [...current.syncQueue, { ...upsert, id: 'gone', operation: 'delete', payload: { id: 'tea' } }],
  }));
  // Taking the tea out of the list queues nothing by itself, so the upsert is at index 0 and the
  // appended deletion at index 1.
  const deletion = removed.syncQueue[1];
  expect(deletion?.idempotencyKey).toBe(`shop:menu_item:tea:delete:${deletion?.createdAt}`);
  expect(Date.parse(deletion?.createdAt ?? '')).toBeGreaterThan(Date.parse(upsert.createdAt));
  // No record differs in this update, so nothing is queued again after the queue was emptied.
  const emptied = await updateVerticalPosSyncQueue('shop', () => []);
  expect(emptied.syncQueue).toEqual([]);
});

test('a reset branch leaves what belongs to the business and to its other branches', async () => {
  await updateVerticalPosCache('shop', (current) => ({
    ...current,
    menuItems: [{ id: 'menu' }],
    recipes: [{ id: 'shared' }, { id: 'own', branchId: 'here' }],
    laundryOrders: [
      { id: 'mine', branchId: 'here' },
      { id: 'theirs', branchId: 'there' },
    ],
    auditEvents: [{ id: 'audit', branchId: 'here' }],
  }));
  const purged = await purgeVerticalPosBranchScope('shop', 'here');
  // The waiting changes of 'own' and 'mine' leave together with their records. Sorting makes the
  // check independent of the order in which the lists are queued.
  expect(purged.syncQueue.map((entry) => entry.entityId).sort()).toEqual(['menu', 'shared', 'theirs']);
  expect(purged).toMatchObject({
    recipes: [{ id: 'shared' }],
    laundryOrders: [{ id: 'theirs' }],
    auditEvents: [],
  });
});

test('a full device fails the change and keeps what was stored', async () => {
  await updateVerticalPosCache('shop', setPrice(20));
  testKeyValueStore.failWrites(new Error('database or disk is full'), 2);
  await expect(updateVerticalPosCache('shop', setPrice(25))).rejects.toThrow('full');
  // The price of 25 that could not be written must not show up from memory either.
  expect((await loadVerticalPosCache('shop')).menuItems).toEqual([{ id: 'tea', price: 20 }]);
  await updateVerticalPosCache('shop', setPrice(25));
  // Looks at the stored text itself, since a load could be answered from memory.
  expect(testKeyValueStore.contents()['ortano.vertical-pos.v1:shop']).toContain('"price":25');
});
