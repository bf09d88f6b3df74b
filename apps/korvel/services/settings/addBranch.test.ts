/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, sessionOf, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./branchSettings') as typeof import('./branchSettings')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/workspace/branchService') as typeof import('@/apps/korvel/services/workspace/branchService')),
});

test('an owner adds a branch once, however often the answer gets lost, and nobody else adds any', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const manager: Worker = {
    ...(await hire(cloud, shop, 'branch_sales_manager')),
    role: 'branch_sales_manager',
  };
  const office = await business.openTill();
  await office.own.enterWorkplace(session);
  const north = { id: randomUUID(), branchName: ' North ', businessVertical: 'cafe' as const };
  await office.own.addBranch(north);
  await office.own.addBranch(north);
  const namesHere = async () =>
    (await office.own.branchService.getCachedBranches(shop.business)).map(({ branchName }) => branchName);
  expect(await namesHere()).toEqual([expect.any(String), 'North']);

  office.setOnline(false);
  await expect(office.own.addBranch({ ...north, id: randomUUID() })).rejects.toThrow('internet connection');
  office.setOnline(true);

  await office.own.enterWorkplace(sessionOf(manager));
  await expect(office.own.addBranch({ ...north, id: randomUUID() })).rejects.toThrow('role');
  const byHand = await manager.device.rpc('ortano_create_pending_branch', {
    p_business_id: shop.business,
    p_branch_name: 'Mine',
  });
  expect(byHand.error?.message).toBe('Only the workspace owner can add a branch.');
  expect(await cloud.sql('select branch_name from korvel_branches')).toHaveLength(2);
  await business.end();
}, 90_000);
