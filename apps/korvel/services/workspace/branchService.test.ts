/*
 * Runs the branch service, its stores and the rename outbox against a small imitation of the cloud
 * client. The tests change the rows and the network through one shared object, then look at what
 * the service lists and at what reached the rows. The clock is faked, because the times of names
 * decide who wins.
 */
import { flushPendingBranchRenames } from './branchRenames';
import { branchService } from './branchService';
import { getActiveOwnerBusiness, registerOwnerBusinessSnapshot } from './ownerBusinesses';

interface Row {
  id: string;
  branch_name: string;
  status: string;
  is_primary: boolean;
  business_vertical: string;
  updated_at: string;
}
/**
 * Jest lifts the mock factories above the imports and lets them use outer variables only if their
 * names begin with "mock".
 */
const mockCloud = { rows: [] as Row[], online: true };

jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/cloud/storedAuthSession', () => ({ readStoredAuthUserId: async () => 'ana' }));
jest.mock('@/platform/cloud/supabase', () => {
  const offline = { data: null, error: { message: 'Failed to fetch' } };
  // The copy keeps the service from holding the rows themselves; a later change in the cloud would
  // otherwise show up in its lists unasked.
  const answer = (data: unknown) =>
    mockCloud.online ? { data: structuredClone(data), error: null } : offline;
  // Each step narrows the rows found and returns the same object, so calls chain as with the real
  // client. Tables other than the branches answer with no rows.
  function query(table: string, change?: Partial<Row>) {
    let found: Row[] = table === 'korvel_branches' ? mockCloud.rows : [];
    const steps = {
      select: () => steps,
      order: () => steps,
      eq(column: string, value: string) {
        // The rows have no business_id column, so filtering by it would leave nothing.
        if (column !== 'business_id') found = found.filter((row) => row[column as keyof Row] === value);
        return steps;
      },
      maybeSingle: async () => answer(found[0] ?? null),
      // biome-ignore lint/suspicious/noThenProperty: the real client's queries are awaited like this
      then(resolve: (result: unknown) => void) {
        // An update takes effect when the query is awaited, and only online. The conditions have
        // been applied by then, so a stale updated_at changes no row and answers with an empty
        // list.
        if (change && mockCloud.online) for (const row of found) Object.assign(row, change);
        resolve(answer(found));
      },
    };
    return steps;
  }
  return {
    supabase: {
      from: (table: string) => ({
        select: () => query(table),
        update: (change: Partial<Row>) => query(table, change),
      }),
      rpc: async () => answer(mockCloud.rows),
    },
  };
});

/**
 * A UUID, so that the service treats the business as one the cloud may know, which
 * 'local-business' is not.
 */
const BUSINESS = '3f0e8c52-8d3b-4f55-9d0a-0f6f6f1f8a01';
const row = (id: string, branch_name: string, updated_at = '2026-01-05T08:00:00.000Z'): Row => ({
  id,
  branch_name,
  updated_at,
  status: 'active',
  is_primary: id === 'a',
  business_vertical: 'cafe',
});
const names = async () => (await branchService.listBranches(BUSINESS)).map((branch) => branch.branchName);

beforeEach(() => {
  // An hour after the rows' 08:00, so a rename made in a test is newer than the name in the cloud.
  jest.useFakeTimers({ now: Date.parse('2026-01-05T09:00:00.000Z') });
  Object.assign(mockCloud, { rows: [row('a', 'Main'), row('b', 'North')], online: true });
});
afterEach(() => jest.useRealTimers());

test('a business of this device alone has its main branch until others are known', async () => {
  expect(await branchService.listBranches('local-business')).toMatchObject([{ id: 'main-branch' }]);
  // 'annex' is in no list yet: renaming adds it, with the spaces around its name cut off.
  expect(await branchService.renameBranch('local-business', 'annex', ' Annex ')).toMatchObject({
    branchName: 'Annex',
    status: 'active',
    isPrimary: false,
  });
  await expect(branchService.renameBranch('local-business', 'annex', '  ')).rejects.toThrow(
    'Branch name is required.',
  );
});

test('branches are listed without a network once they were seen', async () => {
  mockCloud.online = false;
  // With nothing kept on the device there is no list to fall back on, so the failure reaches the
  // caller.
  await expect(branchService.listBranches(BUSINESS)).rejects.toThrow('Could not load branches.');
  mockCloud.online = true;
  expect(await names()).toEqual(['Main', 'North']);
  mockCloud.online = false;
  expect(await names()).toEqual(['Main', 'North']);
  mockCloud.online = true;
  // The answer for a business that has not reached the cloud: it must not empty the device's own list.
  mockCloud.rows = [];
  expect(await names()).toEqual(['Main', 'North']);
});

test('a branch renamed offline keeps its name, everywhere, and tells the cloud later', async () => {
  const owner = {
    ownerUserId: 'u',
    ownerName: 'Ana',
    ownerEmail: '',
    country: '',
    currency: '',
    timezone: '',
  };
  const business = {
    businessId: BUSINESS,
    branchId: 'b',
    businessName: 'Kape',
    businessType: 'cafe',
    branchName: 'North',
  };
  await registerOwnerBusinessSnapshot({ ...owner, ...business });
  // Both lists have to be read while the cloud answers: the rename below then finds the old name
  // and a transfer list to carry the new one into.
  await names();
  await branchService.refreshTransferBranches(BUSINESS);
  const heard = jest.fn();
  const stop = branchService.subscribeTransferBranches(BUSINESS, heard);
  mockCloud.online = false;
  // Two renames before any upload: the second must still remember 'North' as the name given up,
  // not 'Noth'.
  await branchService.renameBranch(BUSINESS, 'b', 'Noth');
  await branchService.renameBranch(BUSINESS, 'b', 'North Hub');
  stop();
  // The listener hears of the rename although only the branch list was changed directly; its names
  // are carried over to the transfer list.
  expect(heard.mock.lastCall[0]).toMatchObject([{ branchName: 'Main' }, { branchName: 'North Hub' }]);
  expect((await getActiveOwnerBusiness())?.defaultBranchName).toBe('North Hub');
  expect(await names()).toEqual(['Main', 'North Hub']);
  mockCloud.online = true;
  jest.setSystemTime(Date.parse('2026-01-05T09:30:00.000Z'));
  await flushPendingBranchRenames();
  expect(mockCloud.rows[1]?.branch_name).toBe('North Hub');
});

test.each([
  ['is dropped when another device has renamed the branch since', 'Hilaga', 'Hilaga'],
  ['holds when only something else about the branch has changed since', 'North', 'North Hub'],
])('a waiting name %s', async (_, inCloud, name) => {
  // Puts 'North' in the device's list, which is where the rename gets its previous name from.
  await names();
  mockCloud.online = false;
  await branchService.renameBranch(BUSINESS, 'b', 'North Hub');
  mockCloud.online = true;
  // The row's 09:20 is later than the rename's 09:00 in both cases, so only the name in the row
  // decides. 'Hilaga' is somebody else's rename; 'North' is the name given up here.
  mockCloud.rows = [row('a', 'Main'), row('b', inCloud, '2026-01-05T09:20:00.000Z')];
  jest.setSystemTime(Date.parse('2026-01-05T09:30:00.000Z'));
  // Listing sends waiting names before it reads the rows, so this one call both uploads and shows
  // the result.
  expect(await names()).toEqual(['Main', name]);
  expect(mockCloud.rows[1]?.branch_name).toBe(name);
});
