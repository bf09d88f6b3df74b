/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, sessionOf, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./branchSettings') as typeof import('./branchSettings')),
  ...(require('./voidPinService') as typeof import('./voidPinService')),
  ...(require('@/apps/korvel/services/session/rights/cashierViewModeService') as typeof import('@/apps/korvel/services/session/rights/cashierViewModeService')),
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

  const all = await office.own.branchService.getCachedBranches(shop.business);
  const [main, added] = [all.find(({ isPrimary }) => isPrimary), all.find(({ id }) => id === north.id)];
  if (!main || !added) throw new Error('A branch is missing.');
  await office.own.setVoidPin('8642');
  await until(async () => (await cloud.sql('select from korvel.pins')).length === 1);
  const change = (branch: typeof main, deed: 'main' | 'delete', pin = '8642') =>
    office.own.changeBranch(branch, deed, { main, pin }).then(
      () => 'done',
      (error: Error) => error.message,
    );
  expect(await change(added, 'main', '8643')).toBe('Incorrect Main Branch owner PIN.');
  expect(await change(main, 'delete')).toBe('Switch to another branch before deleting this branch.');
  // The owner has left the settings to counter staff.
  const { cashierViewModeService: view } = office.own;
  await view.updatePolicy({ settings: true });
  await view.enter();
  expect(await change(added, 'delete')).toBe('Only the owner can add or change branches.');
  await view.exit();
  // Somebody sells there, and the owner once began there.
  const ben = await hire(cloud, { ...shop, branch: north.id }, 'cashier');
  await cloud.sql(
    `insert into korvel_tills (business_id, branch_id, device_id) values ('${shop.business}', '${north.id}', 'counter')`,
  );
  await cloud.sql(`update korvel_users set branch_id = '${north.id}' where role_id = 'owner'`);
  expect(await change(added, 'delete')).toBe('done');
  const staff = await cloud.sql('select role_id, branch_id, status from korvel_users order by role_id');
  expect(staff).toEqual([
    expect.objectContaining({ role_id: 'branch_sales_manager', status: 'active' }),
    { role_id: 'cashier', branch_id: north.id, status: 'closed' },
    { role_id: 'owner', branch_id: main.id, status: 'active' },
  ]);
  expect((await ben.device.from('korvel_branches').select('id')).data).toEqual([]);
  expect(
    await cloud.sql(
      "select from korvel_tills where device_id = 'counter' and (paused_at, closed_at) is null",
    ),
  ).toEqual([]);
  // He sold there without a network until it was closed.
  const given = { p_transactions: [{ id: 'his', total: 80 }] };
  const left = { p_branch_id: north.id, p_procedure: 'korvel_sync_pos_batch', p_given: given };
  await ben.device.rpc('korvel_leave_entries', left).throwOnError();
  expect(
    await cloud.sql("select branch_id, record ->> 'closedBranch' as name from korvel_to_look_at"),
  ).toEqual([{ branch_id: main.id, name: 'North' }]);
  // The closed branch lets him in again under no other role.
  await cloud.sql("update korvel_users set status = 'active' where role_id = 'cashier'");
  expect(await cloud.sql("select from korvel_users where status = 'closed'")).toHaveLength(1);
  expect(await namesHere()).toHaveLength(1);
  expect(await change(added, 'main')).toBe('This branch is no longer active.');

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
});
