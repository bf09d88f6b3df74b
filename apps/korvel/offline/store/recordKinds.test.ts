import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openDatabase } from '@/platform/storage/sqlite';
import { emptyTables, writeTogether } from './businessFile';
import type { BusinessRecord } from './businessRecord';
import { cacheAsideService } from './cacheAsideService';
import { declareRecords } from './recordKinds';
import { createRecordTable } from './recordTable';
import { forgetAllStores } from './storeRegistry';

interface Jar extends BusinessRecord {
  flavour: string;
  pesos: number;
  soldOn?: string;
}

const columns = { flavour: (jar: Jar) => jar.flavour, pesos: (jar: Jar) => jar.pesos };
const jars = declareRecords<Jar>({
  name: 'test_jars',
  columns,
  indexes: ['branch_id, flavour'],
  domains: ['jars'],
});
const lids = declareRecords<BusinessRecord>({ name: 'test_lids', domains: ['lids'], survivesReset: true });

const shop = { businessId: 'b1', branchId: 'main' };
const jar = (id: string, flavour: string, pesos: number, branchId = 'main'): Jar => ({
  id,
  businessId: 'b1',
  branchId,
  flavour,
  pesos,
  updatedAt: '',
});
const stock = [
  jar('1', 'ube', 120),
  jar('2', 'langka', 90),
  jar('3', 'ube', 60, 'market'),
  jar('4', 'buko', 75),
];

test('records are found, counted and summed by their columns, a branch at a time', async () => {
  await jars.save(stock);
  await jars.save([{ ...jar('2', 'ube', 95) }]);
  expect(await jars.get(shop, '2')).toMatchObject({ flavour: 'ube', pesos: 95 });
  const ube = { where: 'flavour = ?', params: ['ube'] };
  expect((await jars.find(shop, { ...ube, order: 'pesos' })).map(({ id }) => id)).toEqual(['2', '1']);
  expect(await jars.sum(shop, 'pesos', ube)).toBe(215);
  expect(await jars.sum({ businessId: 'b1' }, 'pesos', ube)).toBe(275);
  expect(await jars.count({ businessId: 'b2' })).toBe(0);
});

test('pages follow one another without a gap, also where many records are equal', async () => {
  await jars.save(Array.from({ length: 25 }, (_, index) => jar(String(index).padStart(2, '0'), 'ube', 1)));
  for (const descending of [false, true]) {
    const ids: string[] = [];
    let after: string | null = null;
    do {
      const page: Awaited<ReturnType<typeof jars.page>> = await jars.page(shop, {
        by: 'flavour',
        descending,
        limit: 10,
        after,
      });
      ids.push(...page.records.map(({ id }) => id));
      after = page.next;
    } while (after);
    expect(ids).toHaveLength(25);
    expect(descending ? ids.toReversed() : ids).toEqual([...ids].sort());
  }
});

test('what is written together is stored together or not at all, and announced once it is', async () => {
  const heard = jest.fn();
  cacheAsideService.subscribe(['jars', 'lids'], ({ domains }) => heard([...domains].sort()));
  const both = writeTogether(async (together) => {
    await jars.save(stock, together);
    await lids.save([{ id: '1', businessId: 'b1', updatedAt: '' }], together);
    if ((await jars.count(shop, {}, together)) === 3) throw new Error('The power went.');
  });
  await expect(both).rejects.toThrow('The power went.');
  expect(await jars.count(shop)).toBe(0);
  await writeTogether(async (together) => {
    await jars.save(stock, together);
    await lids.save([{ id: '1', businessId: 'b1', updatedAt: '' }], together);
  });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(heard.mock.calls).toEqual([[['jars', 'lids']]]);
});

test('a reset takes the records of its branch', async () => {
  await jars.save(stock);
  await lids.save([{ id: '1', ...shop, updatedAt: '' }]);
  await emptyTables(shop);
  expect((await jars.find({ businessId: 'b1' })).map(({ id }) => id)).toEqual(['3']);
  expect(await lids.count(shop)).toBe(1);
});

test('a column that comes with a later version is filled for the records that are there', async () => {
  await jars.save(stock);
  const later = createRecordTable<Jar>({
    name: 'test_jars',
    columns: { ...columns, letters: ({ flavour }) => flavour.length },
    indexes: ['letters'],
    domains: [],
  });
  expect(await later.count(shop, { where: 'letters > 3' })).toBe(2);
  const database = await openDatabase('korvel-business.db');
  const plan = await database.all<{ detail: string }>(
    'EXPLAIN QUERY PLAN SELECT id FROM test_jars WHERE business_id = ? AND letters = 3 ORDER BY id',
    ['b1'],
  );
  expect(plan.map(({ detail }) => detail).join()).toMatch(/INDEX test_jars_by_letters/);
  expect(plan).toHaveLength(1);
  const corrected = createRecordTable<Jar>({
    name: 'test_jars',
    version: 2,
    columns: { ...columns, letters: ({ flavour }) => flavour.length * 2 },
    domains: [],
  });
  expect(await corrected.count(shop, { where: 'letters > 6' })).toBe(2);
});

test('a list that was kept in one value becomes rows, once, and then leaves the value', async () => {
  const key = 'test.pantry';
  const stored = { jars: [{ label: 'ube' }, 'damaged', {}], shelves: 3 };
  await keyValueStore.setItem(key, JSON.stringify(stored));
  const taken = declareRecords<Jar>({
    name: 'test_taken_jars',
    domains: [],
    earlier: {
      key,
      list: 'jars',
      as: ({ label }) => (label ? jar(`of ${label}`, String(label), 1) : undefined),
    },
  });
  const ids = async () => (await taken.find(shop)).map(({ id }) => id);
  expect(await ids()).toEqual(['of ube']);
  await taken.remove(shop, ['of ube']);
  for (const start of ['the next', 'the one after']) {
    forgetAllStores();
    expect([start, await ids()]).toEqual([start, []]);
    expect(JSON.parse((await keyValueStore.getItem(key)) ?? '')).toEqual({ shelves: 3 });
  }
});
