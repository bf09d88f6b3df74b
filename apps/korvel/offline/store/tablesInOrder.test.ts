import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { declareTable, forgetBusinessFile, openBusinessFile, readRows } from './businessFile';
import { declareRecords } from './recordKinds';
import { makeAsWritten, prepareTable, type TableLayout } from './tableLayouts';
import * as tablesInOrder from './tablesInOrder';

const { areInOrder } = tablesInOrder;

const jars = (version: number): TableLayout => ({
  name: 'jars',
  version,
  columns: ['size'],
  indexes: ['size'],
  isSearched: false,
  valuesOf: () => [0],
});

test('a file tells at one question whether its tables are those of this version', async () => {
  declareRecords({ name: 'lids', domains: ['inventory'], adds: () => [] } as never);
  const file = await openBusinessFile();
  const isInOrder = (version: number) =>
    areInOrder(file, () => [{ prepare: (sql) => prepareTable(sql, jars(version)) }]);

  expect(await isInOrder(1)).toBe(false);
  expect(await readRows("SELECT 1 FROM sqlite_schema WHERE name = 'jars'", [])).toEqual([]);
  await file.transaction((sql) => prepareTable(sql, jars(1)));
  const ask = jest.spyOn(file, 'all');
  expect(await isInOrder(1)).toBe(true);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(await isInOrder(2)).toBe(false);
});

test('an index that a newer version writes in other words takes the place of the one before', async () => {
  const file = await openBusinessFile();
  for (const columns of ['size', 'size, id']) {
    const index = {
      prepare: (sql: SqlExecutor) => makeAsWritten(sql, 'INDEX', 'jars_of_a_size', `ON jars (${columns})`),
    };
    expect(await areInOrder(file, () => [index])).toBe(false);
    await file.transaction(index.prepare);
    expect(await areInOrder(file, () => [index])).toBe(true);
    const made = await readRows("SELECT sql FROM sqlite_schema WHERE name = 'jars_of_a_size'", []);
    expect(made).toEqual([{ sql: `CREATE INDEX jars_of_a_size ON jars (${columns})` }]);
  }
});

test('what is declared while the file is asked needs no question of its own', async () => {
  const declare = (name: string) => declareTable({ name, prepare: async () => undefined });
  const file = await openBusinessFile();
  const all = file.all.bind(file);
  declare('lids of glass');
  const ask = jest.spyOn(file, 'all').mockImplementationOnce((sql) => {
    declare('lids of tin');
    return all(sql);
  });
  await openBusinessFile();
  await openBusinessFile();
  expect(ask).toHaveBeenCalledTimes(1);
});

test('the next start finds all tables of the app in order, and writes nothing', async () => {
  const folder = join(__dirname, '..');
  for (const path of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (/^[^.]+\.ts$/.test(path)) require(join(folder, path));
  }
  const looked = jest.spyOn(tablesInOrder, 'areInOrder');
  for (const expected of [false, true]) {
    forgetBusinessFile();
    await openBusinessFile();
    expect(await looked.mock.results.at(-1)?.value).toBe(expected);
  }
});
