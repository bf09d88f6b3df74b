import { openBusinessFile, readRows } from './businessFile';
import { declareRecords } from './recordKinds';
import { prepareTable, type TableLayout } from './tableLayouts';
import { areInOrder } from './tablesInOrder';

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
    areInOrder(file, [{ prepare: (sql) => prepareTable(sql, jars(version)) }]);

  expect(await isInOrder(1)).toBe(false);
  expect(await readRows("SELECT 1 FROM sqlite_schema WHERE name = 'jars'", [])).toEqual([]);
  await file.transaction((sql) => prepareTable(sql, jars(1)));
  const ask = jest.spyOn(file, 'all');
  expect(await isInOrder(1)).toBe(true);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(await isInOrder(2)).toBe(false);
});
