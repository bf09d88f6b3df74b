/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import '@/apps/korvel/offline/everyRecordKind';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { MERGE_CASES } from '@/apps/korvel/offline/sync/testing/mergeCases';
import { openShop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
beforeAll(async () => {
  cloud = await TestCloud.start();
});
afterAll(() => cloud?.stop());

const json = (value: unknown) => (value === null ? 'null' : `'${JSON.stringify(value)}'`);

test.each(MERGE_CASES)('the cloud, too, merges %s', async (_what, base, mine, theirs, merged) => {
  const call = `select korvel.merge_fields(${json(base)}, ${json(mine)}, ${json(theirs)}) as merged`;
  expect(await cloud.sql(call)).toEqual([{ merged }]);
});

test('what was changed before a reset of its branch is refused, and told apart from other refusals', async () => {
  const { business, branch } = await openShop(cloud);
  const write = (epoch: number | null, of: string | null = branch) =>
    cloud.sql(`select korvel.require_epoch('${business}', ${of && `'${of}'`}, ${epoch})`).then(
      () => 'taken',
      (error) => error.code,
    );
  expect(await write(0)).toBe('taken');
  await cloud.sql(`insert into korvel.branch_reset_epochs values ('${business}', '${branch}', 2)`);
  expect([await write(1), await write(2), await write(0, null)]).toEqual(['KE001', 'taken', 'taken']);
});

interface KindInCloud {
  table: string;
  dataset: string | null;
  rights: object;
  shares: string | null;
  grows: object | null;
  patient: string | null;
}

test('the app and the cloud say the same of who may do what with each kind of record', async () => {
  const kinds = await cloud.sql<KindInCloud>(
    'select table_name as "table", dataset, rights, shares, grows, patient from korvel.kinds',
  );
  const declared = recordKinds().flatMap(({ options: { cloud: place, access, grows = null } }) => {
    if (!place || !access) return [];
    const { dataset, shares = null, patient = null, read, add, change, remove } = access;
    return [{ table: place.table, dataset, rights: { read, add, change, remove }, shares, grows, patient }];
  });
  expect(declared).toEqual(declared.map(({ table }) => kinds.find((kind) => kind.table === table)));
});

test('what outlives the reset of its branch on a device does so in the cloud, too', async () => {
  const kept = await cloud.sql<{ table: string }>(
    'select table_name as "table" from korvel.kinds where survives_reset',
  );
  const known = new Set(kept.map(({ table }) => table));
  const lost = recordKinds().flatMap(({ options: { survivesReset, cloud: place } }) =>
    survivesReset && place && !known.has(place.table) ? [place.table] : [],
  );
  expect(lost).toEqual([]);
});
