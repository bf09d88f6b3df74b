import { declareTable, readRows, writeTogether } from './businessFile';
import type { BusinessRecord } from './businessRecord';
import type { KindOptions } from './kindOptions';
import { declareRecords } from './recordKinds';
import { forgetAllStores } from './storeRegistry';

interface Jar extends BusinessRecord {
  colour: string;
  size: number;
}

const COUNT = 1200;
const shop = { businessId: 'b1', branchId: 'main' };
const jar = (index: number): Jar => ({
  ...shop,
  id: `jar-${index}`,
  updatedAt: '',
  colour: index % 2 ? 'red' : 'blue',
  size: index,
});

const declareJars = (options: Partial<KindOptions<Jar>>) =>
  declareRecords<Jar>({ name: 'jars', domains: ['inventory'], ...options } as never);

const left = async () =>
  (
    await readRows<{ count: number }>("SELECT count(*) AS count FROM layouts WHERE name = 'jars to fill'", [])
  )[0]?.count;

/** The file of a shop right after an update: the work in the background has not begun. */
async function update() {
  const columns = { size: ({ size }: Jar) => size, paint: () => 'none' };
  const before = declareJars({ version: 1, columns, indexes: ['size'] });
  await before.save(Array.from({ length: COUNT }, (_, index) => jar(index)));
  // A table that triggers fill from a column of the jars.
  declareTable({
    name: 'painted',
    async prepare(sql) {
      await sql.run('CREATE TABLE IF NOT EXISTS painted (paint TEXT PRIMARY KEY, count INTEGER NOT NULL)');
      await sql.run(`CREATE TRIGGER IF NOT EXISTS repaint AFTER UPDATE ON jars WHEN OLD.paint <> NEW.paint BEGIN
        INSERT INTO painted VALUES (NEW.paint, 1) ON CONFLICT DO UPDATE SET count = count + 1; END`);
    },
  });
  await readRows('SELECT 1 FROM painted', []);
  // An index of another file stays: to make it anew takes half a minute among years of sales.
  await writeTogether(({ sql }) => sql.run('CREATE INDEX jars_by_id ON jars (id)'));
  forgetAllStores();
  return declareJars({
    version: 2,
    changes: { 2: ['paint'] },
    columns: { size: ({ size }) => size, paint: ({ colour }) => colour, is_large: ({ size }) => size >= 600 },
    indexes: ['is_large'],
  });
}

beforeEach(() => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
});

test('after an update a large table opens at once, and each answer is right while its columns are being filled', async () => {
  const jars = await update();
  expect(await jars.count(shop, { where: 'size < 10' })).toBe(10);
  await jars.save([{ ...jar(COUNT), colour: 'green' }]);
  // The app is closed before all is filled.
  forgetAllStores();
  expect(await left()).toBe(1);

  expect(await jars.count(shop, { where: 'is_large = 1' })).toBe(601);
  const indexes =
    "SELECT name FROM sqlite_schema WHERE tbl_name = 'jars' AND name LIKE 'jars_by_%' ORDER BY name";
  const kept = ['jars_by_branch_id', 'jars_by_id', 'jars_by_is_large'];
  expect(await readRows(indexes, [])).toEqual(kept.map((name) => ({ name })));
  expect(await left()).toBe(0);
  expect(await readRows('SELECT paint, count FROM painted ORDER BY paint', [])).toEqual([
    { paint: 'blue', count: 600 },
    { paint: 'red', count: 600 },
  ]);
});

test('an index that comes with an update leaves the others to their lists', async () => {
  const columns = { size: ({ size }: Jar) => size % 5, colour: ({ colour }: Jar) => colour };
  const declare = (indexes: readonly string[]) =>
    declareRecords<Jar>({ name: 'lids', domains: [], columns, indexes });
  const before = declare(['colour, size']);
  await before.save(Array.from({ length: COUNT }, (_, index) => jar(index)));
  forgetAllStores();
  const lids = declare(['colour, size', 'colour, updated_at']);
  await lids.count(shop, { where: "colour = 'red'" });
  const [plan] = await readRows<{ detail: string }>(
    "EXPLAIN QUERY PLAN SELECT value FROM lids WHERE business_id = ? AND colour = 'red' ORDER BY size LIMIT 5",
    [shop.businessId],
  );
  expect(plan?.detail).toContain('lids_by_colour_size ');
});
