import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { enabledSyncDatasets } from '@/apps/korvel/services/cloud/syncModules';
import { openBranchStock } from './openBranchStock';

const mockPull = jest.fn();
jest.mock('@/apps/korvel/services/cloud/pullEngine', () => ({
  synchronizeModuleScope: () => mockPull(),
}));
jest.mock('@/platform/cloud/openCloud', () => ({
  openCloud: async () => ({
    rpc: async () => ({ data: { flags: [{ dataset: 'inventory', enabled: true }] } }),
  }),
}));

test('a device that has never worked in a branch learns what it may pull there before it looks at the shelf', async () => {
  const known = () => enabledSyncDatasets('retail', 'shop', 'market');
  const pulled: string[][] = [];
  mockPull.mockImplementation(async () => pulled.push(await known()));
  const market: BranchRecord = {
    id: 'market',
    branchName: 'Market',
    isPrimary: false,
    status: 'active',
    businessVertical: 'retail',
    activeUserCount: 0,
  };
  expect(await known()).toEqual([]);
  await openBranchStock({ userId: 'ana', role: 'owner', businessId: 'shop', branchId: 'main' }, market);
  expect(pulled).toEqual([['inventory']]);
});
