import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { withBranches } from './namedBranches';

test('a file for the accountant says of which branch it is, once there are two', async () => {
  await enterWorkplace({ userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' });
  const branch = {
    isPrimary: false,
    status: 'active',
    businessVertical: 'retail',
    activeUserCount: 0,
  } as const;
  const file = {
    fileName: 'expenses',
    title: 'Expenses',
    columns: [],
    branchOf: ({ at }: { at: string }) => at,
  };
  const formOf = async (...ids: string[]) => {
    const records = ids.map((at) => ({ at }));
    const { fileName, columns } = await withBranches(file, records);
    return [fileName, ...records.map((record) => columns.map(({ value }) => value(record)).join())];
  };
  await branchService.seedCachedBranches('shop', [{ ...branch, id: 'main', branchName: 'Main' }]);
  expect(await formOf('main')).toEqual(['expenses', '']);
  await branchService.seedCachedBranches('shop', [
    { ...branch, id: 'main', branchName: 'Main' },
    { ...branch, id: 'bayan', branchName: 'Bayan' },
  ]);
  expect(await formOf('bayan', 'bayan')).toEqual(['expenses-Bayan', 'Bayan', 'Bayan']);
  expect(await formOf('main', 'bayan')).toEqual(['expenses', 'Main', 'Bayan']);
  const closed = { branchId: 'cafe', branchName: 'Café' };
  await enterWorkplace({ userId: 'nena', businessId: 'shop', ...closed, role: 'owner' });
  expect(await formOf('cafe')).toEqual(['expenses-Café', 'Café']);
});
