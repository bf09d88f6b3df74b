/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let shop: Shop;
const email = 'shop@tindahan.example';
/**
 * Writes an employee straight into the database, with the shared e-mail and no user account, as
 * someone who was entered but has not joined.
 */
const enter = async (name: string) => {
  const [file] = await cloud.sql<{ id: string }>(
    `insert into korvel_employees (id, business_id, branch_id, full_name, role_id, email) values
       (gen_random_uuid(), '${shop.business}', '${shop.branch}', '${name}', 'cashier', '${email}') returning id`,
  );
  return file?.id;
};
beforeEach(async () => {
  cloud = await TestCloud.start();
  shop = await openShop(cloud);
});
afterEach(() => cloud.stop());

// Each row gives the invited name, the files that exist beforehand and, for every file afterwards,
// whether it belongs to the new account. The first name differs from its file in case and spacing
// and must still find it; the second has no file, so one is added.
test.each([
  ['ben  lim', ['Ana Cruz', 'Ben Lim'], { 'Ana Cruz': false, 'Ben Lim': true }],
  ['Cora Diaz', ['Ana Cruz'], { 'Ana Cruz': false, 'Cora Diaz': true }],
])('%s, invited by an e-mail that colleagues share, gets their own file', async (name, known, files) => {
  for (const each of known) await enter(each);
  const { user } = await hire(cloud, shop, 'branch_sales_manager');
  // Ben's account is made one that joins with this e-mail and name.
  await cloud.sql(`delete from korvel_employees where user_account_id = '${user}'`);
  await cloud.sql(`update korvel_users set email = '${email}', full_name = '${name}', status = 'inactive'
    where auth_user_id = '${user}'`);
  // A step of its own, so that the account turns active when its e-mail and name are already in
  // place.
  await cloud.sql(`update korvel_users set status = 'active' where auth_user_id = '${user}'`);
  // A file without an account compares as null, which coalesce turns into false.
  const found = await cloud.sql<{ name: string; own: boolean }>(
    `select full_name as name, coalesce(user_account_id = '${user}', false) as own from korvel_employees`,
  );
  expect(Object.fromEntries(found.map((file) => [file.name, file.own]))).toEqual(files);
});

test('whoever leads a staff looks after a colleague who was entered with the same e-mail', async () => {
  const { device } = await hire(cloud, shop, 'branch_sales_manager');
  const id = await enter('Ana Cruz');
  const own = (await device.auth.getUser()).data.user?.email;
  // The colleague's file now carries the leader's own e-mail, so a rule that goes by e-mail alone
  // would take it for the leader's file.
  await cloud.sql(`update korvel_employees set email = '${own}' where id = '${id}'`);
  const begins = { shift_start: '11:00', updated_at: new Date().toISOString() };
  const { data, error } = await device
    .from('korvel_employees')
    .update(begins)
    .eq('id', id ?? '')
    .select('id');
  // Both are checked, because an update that row rules keep from its row reports no error and
  // merely returns an empty list.
  expect([error, data]).toEqual([null, [{ id }]]);
});
