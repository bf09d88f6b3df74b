import { keyValueStore } from '@/platform/storage/keyValueStore';
import { loadBillCache, updateBillCache } from './purchasing/billCache';
import { loadExpenseCache, updateExpenseCache } from './purchasing/expenseCache';
import { loadPurchaseOrderCache, updatePurchaseOrderCache } from './purchasing/purchaseOrderCache';
import { registeredStores } from './store/storeRegistry';

const of = (id: string, branchId = 'main') => ({ id, businessId: 'b1', branchId });
const ids = (records: readonly { id: string }[]) => records.map(({ id }) => id);

const caches = [
  [
    'bills',
    'korvel.bills.v1',
    loadBillCache,
    () => updateBillCache((cache) => ({ ...cache, bills: [of('new')] })),
  ],
  [
    'expenses',
    'korvel.expenses.v1',
    loadExpenseCache,
    () => updateExpenseCache((cache) => ({ ...cache, expenses: [of('new')] })),
  ],
] as const;

test.each(caches)(
  '%s: a read that fails shows none, and an update then fails instead of storing that',
  async (_name, key, load, update) => {
    await keyValueStore.setItem(key, '{"stored":"records"}');
    const read = jest.spyOn(keyValueStore, 'getItem').mockRejectedValue(new Error('disk I/O error'));
    expect(await load()).toMatchObject({ version: 1 });
    await expect(update()).rejects.toThrow('disk I/O error');
    read.mockRestore();
    expect(await load()).toMatchObject({ stored: 'records' });
  },
);

test('suppliers: a placeholder where nobody has listed any, none where the list was emptied', async () => {
  expect(ids((await loadPurchaseOrderCache()).suppliers)).toEqual(['supplier-local-general']);
  const answer = await updatePurchaseOrderCache(async (cache) => ({
    ...cache,
    suppliers: [],
    updatedAt: 'before',
  }));
  expect(answer.updatedAt).toBe('before');
  expect(await loadPurchaseOrderCache()).toMatchObject({
    suppliers: [],
    updatedAt: expect.stringMatching(/^20/),
  });
});

test('a cache without its lists, or with none that can be read, keeps no branch from being reset', async () => {
  const keys = [...caches.map(([, key]) => key), 'korvel.purchase-orders.cache.v2'];
  const incomplete = '{"version":1,"bills":null,"expenses":{},"purchaseOrders":null}';
  for (const text of [incomplete, '["a"]', '"a"']) {
    await keyValueStore.write({ set: keys.map((key) => [key, text]) });
    for (const store of registeredStores()) store.forget?.();
    for (const store of registeredStores()) await store.empty({ businessId: 'b1', branchId: 'main' });
  }
  expect(await keyValueStore.getItem('korvel.damaged:korvel.expenses.v1')).toBe('["a"]\n"a"');
});

test('resetting a branch takes its records and whatever hangs on them', async () => {
  await updatePurchaseOrderCache((cache) => ({
    ...cache,
    purchaseOrders: [of('a'), of('b', 'market')],
    timeline: { a: [{ id: 't1' }], b: [{ id: 't2' }] },
    syncQueue: [{ id: 'q1', purchaseOrderId: 'a' }],
  }));
  for (const store of registeredStores()) await store.empty({ businessId: 'b1', branchId: 'main' });
  const orders = await loadPurchaseOrderCache();
  expect([ids(orders.purchaseOrders), Object.keys(orders.timeline), orders.syncQueue]).toEqual([
    ['b'],
    ['b'],
    [],
  ]);
});
