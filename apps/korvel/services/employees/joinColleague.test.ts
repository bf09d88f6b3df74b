/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, sessionOf, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

/**
 * Required inside a function, so the modules load when load is called and not along with this test
 * file.
 */
const load = () => ({
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

// Ana has a file and an account in the first branch, and the manager of Cebu tries to add her by
// hand. The steps go from a refusal, past a different person with the same e-mail, to her joining;
// Dan, who has no account, follows the same way.
test('whoever joined one branch by its link is not added a second time by the manager of another', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop } = business;
  const ana = await hire(cloud, shop, 'cashier');
  await cloud.sql(
    `update korvel_users set email = 'ana@shop.example', status = status where auth_user_id = '${ana.user}'`,
  );
  // The name has two spaces here, and the manager types it in small letters and the e-mail with a
  // capital: neither may hide that it is the same person.
  await cloud.sql(
    `update korvel_employees set full_name = 'Ana  Cruz', updated_at = now() where user_account_id = '${ana.user}'`,
  );
  const cebu = randomUUID();
  await cloud.sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${cebu}', '${shop.business}', 'Cebu')`,
  );
  const role = 'branch_sales_manager';
  const manager: Worker = { ...(await hire(cloud, { ...shop, branch: cebu }, role)), role };
  const { own } = await business.openTill(undefined, manager);
  await own.enterWorkplace(sessionOf(manager));
  const branch = { businessId: shop.business, branchId: cebu };
  const listed = async () =>
    (await own.employeeService.listEmployees(branch.businessId, cebu)).map(
      ({ userAccountId }) => userAccountId,
    );
  // Cebu lists its manager alone, so Ana is not among its people when the refusal comes.
  await until(async () => (await listed()).length === 1);
  expect(await listed()).toEqual([manager.user]);

  const entered = { ...branch, fullName: 'ana cruz', role: 'cashier', email: 'Ana@shop.example' } as const;
  await expect(own.employeeService.createEmployee(entered)).rejects.toThrow('another branch');
  expect(await listed()).toEqual([manager.user]);
  // The same e-mail under another name is somebody else: Ben gets a file of his own in Cebu,
  // without an account.
  const ben = await own.employeeService.createEmployee({ ...entered, fullName: 'Ben Lim' });
  expect([ben.branchId, ben.userAccountId]).toEqual([cebu, undefined]);
  // With 'same' the manager confirms that it is her. What comes back is her existing file, still
  // with her first branch.
  const added = await own.employeeService.createEmployee(entered, undefined, 'same');
  expect([added.userAccountId, added.branchId]).toEqual([ana.user, shop.branch]);
  // The undefined stands for Ben. Sorting both sides makes the order of the list irrelevant.
  expect((await listed()).sort()).toEqual([ana.user, manager.user, undefined].sort());
  // The manager's file and Ana's: joining made no second one for her.
  expect(await cloud.sql('select from korvel_employees where user_account_id is not null')).toHaveLength(2);

  // So it is where the owner shows the manager the people of the other branch.
  const grants = { workspaceMainVisibility: { [cebu]: { [shop.branch]: { employees: true } } } };
  await cloud.sql(
    `update korvel_businesses set settings = '${JSON.stringify({ receiptProfile: grants })}' where id = '${shop.business}'`,
  );
  await cloud.sql(
    `insert into korvel_employees (id, business_id, branch_id, full_name, email)
     values ('${randomUUID()}', '${shop.business}', '${shop.branch}', 'Dan Sy', 'dan@shop.example')`,
  );
  const everybody = () => own.employeeService.listEverywhere(shop.business);
  // Waits until the manager's device sees Dan in the other branch, so that he is already known
  // here when he is added.
  await until(async () => (await everybody()).some(({ fullName }) => fullName === 'Dan Sy'));
  const dan = { ...entered, fullName: 'Dan Sy', email: 'dan@shop.example' };
  await own.employeeService.createEmployee(dan, undefined, 'same');
  // Ana, Ben, Dan and the manager.
  await until(async () => (await listed()).length === 4);
  await business.end();
});
