/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { hire, openShop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

test('whoever is invited by an e-mail that colleagues share gets their own file', async () => {
  const cloud = await TestCloud.start();
  const shop = await openShop(cloud);
  const email = 'shop@tindahan.example';
  for (const name of ['Ana Cruz', 'Ben Lim']) {
    await cloud.sql(`insert into korvel_employees (id, business_id, branch_id, full_name, role_id, email)
      values (gen_random_uuid(), '${shop.business}', '${shop.branch}', '${name}', 'cashier', '${email}')`);
  }
  const { user } = await hire(cloud, shop, 'branch_sales_manager');
  // As somebody who joins with this e-mail and name.
  await cloud.sql(`delete from korvel_employees where user_account_id = '${user}'`);
  await cloud.sql(`update korvel_users set email = '${email}', full_name = 'ben  lim', status = 'inactive'
    where auth_user_id = '${user}'`);
  await cloud.sql(`update korvel_users set status = 'active' where auth_user_id = '${user}'`);
  const files = await cloud.sql<{ name: string; account: string | null }>(
    'select full_name as name, user_account_id as account from korvel_employees order by 1',
  );
  expect(files).toEqual([
    { name: 'Ana Cruz', account: null },
    { name: 'Ben Lim', account: user },
  ]);
  await cloud.stop();
});
