import { forgetAllStores, registeredStores } from '@/apps/korvel/offline/store/storeRegistry';
import { openDatabase } from '@/platform/sqlite';
import { type StateRowChange, businessModuleStateStore as states } from './businessModuleStateStore';

const scope = { module: 'shared', businessId: 'b1', branchId: 'main', dataset: 'purchasing' };
const at = (entityId: string, sortAt: string, more: Partial<StateRowChange> = {}): StateRowChange => ({
  table: 'orders',
  entityId,
  record: { id: entityId },
  updatedAt: '2026-03-02T08:00:00.000Z',
  index: { sortAt },
  ...more,
});
const ids = async (query: object) =>
  (await states.page({ ...scope, table: 'orders', ...query })).rows.map(({ entityId }) => entityId);

test('a row without an index sorts by its change, and a change without a record deletes it', async () => {
  const updatedAt = '2026-03-02T08:00:00.000Z';
  await states.apply(scope, [{ table: 'orders', entityId: 'a', record: { total: 5 }, updatedAt }]);
  expect((await states.page({ ...scope, table: 'orders' })).rows).toEqual([
    { table: 'orders', entityId: 'a', record: { total: 5 }, updatedAt, sortAt: updatedAt },
  ]);
  await states.apply(scope, [{ table: 'orders', entityId: 'a', deleted: false }]);
  expect(await ids({})).toEqual([]);
});

test('a change that fails takes back the whole call', async () => {
  await states.apply(scope, [at('a', '1')]);
  const broken = { ...at('c', '3'), table: null as unknown as string };
  await expect(
    states.apply(scope, [at('b', '2'), at('a', '1', { deleted: true }), broken]),
  ).rejects.toThrow();
  expect(await ids({})).toEqual(['a']);
});

test('pages go on where the last one ended, past rows of the same time and past a damaged one', async () => {
  await states.apply(
    scope,
    ['a', 'b', 'c', 'd', 'e'].map((id) => at(id, '2026-03-02')),
  );
  await (await openDatabase('business-module-state.db')).run(
    "UPDATE state_rows SET value = '{broken' WHERE entity_id = 'd'",
  );
  const seen: string[][] = [];
  let after: string | null = null;
  do {
    const page: Awaited<ReturnType<typeof states.page>> = await states.page({
      ...scope,
      table: 'orders',
      limit: 2,
      after,
    });
    seen.push(page.rows.map(({ entityId }) => entityId));
    after = page.nextCursor;
  } while (after);
  expect(seen).toEqual([['e'], ['c', 'b'], ['a']]);
  expect(await ids({ after: 'no cursor', limit: 0 })).toEqual(['e']);
});

test.each([
  ['a day includes its last millisecond', { to: '2026-03-02' }, ['evening', 'morning']],
  ['from', { from: '2026-03-02T12' }, ['next', 'evening']],
  ['statuses, doubled and empty ones aside', { statuses: ['paid', '', 'paid'] }, ['morning']],
  ['only empty statuses', { statuses: ['', ''] }, ['next', 'evening', 'morning']],
  ['group and kind', { groupId: 's1', kind: 'rush' }, ['evening']],
  ['search, trimmed and in any letter case', { search: '  ALING nena ' }, ['morning']],
])('filters: %s', async (_name, query, expected) => {
  await states.apply(scope, [
    at('morning', '', {
      index: {
        sortAt: '2026-03-02T01:00:00Z',
        status: 'paid',
        groupId: 's1',
        searchText: 'Aling Nena Store',
      },
    }),
    at('evening', '', { index: { sortAt: '2026-03-02T23:59:59.999Z', groupId: 's1', kind: 'rush' } }),
    at('next', '', { index: { sortAt: '2026-03-03T00:00:00Z' } }),
  ]);
  expect(await ids(query)).toEqual(expected);
  expect(await states.statusCounts({ ...scope, table: 'orders' })).toEqual({ paid: 1, '': 2 });
});

test('a file of an earlier version gains the columns, and its rows sort by their change', async () => {
  const database = await openDatabase('business-module-state.db');
  await database.run('DROP TABLE IF EXISTS state_rows');
  await database.run(`CREATE TABLE state_rows (scope_key TEXT NOT NULL, table_name TEXT NOT NULL,
    entity_id TEXT NOT NULL, updated_at TEXT NOT NULL, value TEXT NOT NULL,
    PRIMARY KEY (scope_key, table_name, entity_id))`);
  await database.run(
    "INSERT INTO state_rows VALUES ('shared:b1:main:purchasing', 'orders', 'old', '2025-01-01', '{\"id\":\"old\"}')",
  );
  expect(await states.page({ ...scope, table: 'orders' })).toMatchObject({
    rows: [{ sortAt: '2025-01-01' }],
  });
});

test('resetting a branch takes its orders, not the menu and not another branch', async () => {
  const other = { ...scope, branchId: 'market' };
  const menu = { table: 'menu_items', entityId: 'adobo', record: { id: 'adobo', branchId: 'main' } };
  const supplier = { table: 'orders', entityId: 'everywhere', record: { id: 'everywhere' } };
  await states.apply(scope, [at('a', '1', { record: { branch_id: 'main' } }), menu, supplier]);
  await states.apply(other, [at('a', '1', { record: { branchId: 'market' } })]);
  const store = registeredStores().find(({ name }) => name === 'state');

  const copy = await store?.copyOut?.();
  await store?.empty({ businessId: 'b1', branchId: 'main' });
  expect(await ids({})).toEqual(['everywhere']);
  expect(await ids({ table: 'menu_items' })).toEqual(['adobo']);
  expect(await ids({ branchId: 'market' })).toEqual(['a']);

  await store?.empty();
  await store?.putBack?.([['damaged', '{"broken'], ...(copy?.rows ?? [])]);
  forgetAllStores();
  expect(await ids({})).toEqual(['everywhere', 'a']);
});
