/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import {
  openTestBusiness,
  sessionOf,
  type TestTill,
  until,
  type Worker,
} from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Till = TestTill<ReturnType<typeof load>>;

test('staff is known on every till of the branch, wages to those who may see them, and nobody raises their own role', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const work = async (role: Worker['role'], email: string): Promise<Worker> => {
    const person = await hire(cloud, shop, role);
    await cloud.sql(`update korvel_users set email = '${email}', full_name = '${role}', status = status
      where auth_user_id = '${person.user}'`);
    return { ...person, role };
  };
  const cashier = await work('cashier', 'ana@tindahan.example');
  const manager = await work('branch_sales_manager', 'ben@tindahan.example');
  const office = await business.openTill();
  const home = await business.openTill();
  const counter = await business.openTill(undefined, cashier);
  await office.own.enterWorkplace(session);
  await home.own.enterWorkplace(session);
  await counter.own.enterWorkplace(sessionOf(cashier));
  const listed = async ({ own }: Till) =>
    (await own.employeeService.listEmployees(session.businessId, session.branchId)).sort((a, b) =>
      a.role.localeCompare(b.role),
    );

  // The invited manager and cashier are employees already.
  await until(async () => (await listed(office)).length === 2);
  const [ben, ana] = await listed(office);
  if (!ana || !ben) throw new Error('Nobody was hired.');
  expect([ana.userAccountId, ben.userAccountId]).toEqual([cashier.user, manager.user]);

  await office.own.employeeService.updateEmployee(ana.id, { salaryType: 'daily_rate', salaryAmount: 610 });
  await until(async () => (await listed(home)).some(({ salaryAmount }) => salaryAmount));
  // Changed on two devices, each without the other.
  home.setOnline(false);
  await home.own.employeeService.updateEmployee(ana.id, { salaryAmount: 645 });
  await office.own.employeeService.updateEmployee(ana.id, { phone: '0917 123 4567', allowanceAmount: 50 });
  home.setOnline(true);
  const agreed = { salaryAmount: 645, allowanceAmount: 50, phone: '0917 123 4567' };
  for (const till of [office, home]) {
    await until(async () => {
      const known = (await listed(till)).find(({ id }) => id === ana.id);
      return Object.entries(agreed).every(
        ([field, value]) => known?.[field as keyof typeof agreed] === value,
      );
    });
  }

  await until(async () => (await listed(counter)).some(({ phone }) => phone === agreed.phone));
  for (const seen of await listed(counter)) expect(seen).not.toHaveProperty('salaryAmount');
  await expect(
    counter.own.employeeService.updateEmployee(ana.id, { role: 'branch_sales_manager' }),
  ).rejects.toThrow('Your role does not allow this action.');
  const write = (who: Worker, table: string, id: string, changes: object) =>
    who.device.rpc('korvel_write_records', {
      p_business_id: shop.business,
      p_table: table,
      p_records: [{ id, changes }],
    });
  const refused = await Promise.all([
    write(cashier, 'korvel_employees', ana.id, { role_id: 'branch_sales_manager' }),
    write(cashier, 'korvel_employees', ben.id, { pin_salt: 'mine' }),
    write(cashier, 'korvel_personnel_files', ana.id, { record: { salaryAmount: 9999 } }),
    write(manager, 'korvel_employees', ana.id, { app_role_id: 'owner' }),
    write(manager, 'korvel_employees', ben.id, { pin_salt: 'mine' }),
    write(manager, 'korvel_personnel_files', ben.id, { record: { salaryAmount: 9999 } }),
  ]);
  expect(refused.map(({ error }) => error?.code)).toEqual(refused.map(() => '42501'));
  expect((await write(manager, 'korvel_employees', ana.id, { position_title: 'Senior' })).error).toBeNull();

  home.setOnline(false);
  await home.own.employeeService.updateEmployee(ana.id, { notes: 'On time' });
  await office.own.employeeService.deleteEmployee(ana.id);
  home.setOnline(true);
  for (const till of [office, home]) await until(async () => (await listed(till)).length === 1);
  await until(async () => {
    const [place] = await cloud.sql<{ status: string }>(
      `select status from korvel_users where auth_user_id = '${cashier.user}'`,
    );
    return place?.status === 'inactive';
  });
  await business.end();
});
