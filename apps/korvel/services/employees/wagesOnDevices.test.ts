/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, sessionOf, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';
import { businessDateIn } from '@/platform/values/businessDate';

const load = () => ({
  ...(require('@/apps/korvel/offline/store/businessFile') as typeof import('@/apps/korvel/offline/store/businessFile')),
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('@/apps/korvel/services/attendance/attendanceService') as typeof import('@/apps/korvel/services/attendance/attendanceService')),
  ...(require('@/apps/korvel/services/session/rights/roleRights') as typeof import('@/apps/korvel/services/session/rights/roleRights')),
  ...(require('@/apps/korvel/services/session/rights/roleManagementService') as typeof import('@/apps/korvel/services/session/rights/roleManagementService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('wages are on the devices of those who may see them, for as long as they may', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const manager: Worker = {
    ...(await hire(cloud, shop, 'branch_sales_manager')),
    role: 'branch_sales_manager',
  };
  const own = sessionOf(manager);
  const office = await business.openTill();
  await office.own.enterWorkplace(session);
  const { roleManagementService: rights, employeeService: staff } = office.own;
  const ana = await staff.createEmployee({
    ...session,
    fullName: 'Ana Cruz',
    role: 'cashier',
    salaryType: 'daily_rate',
    salaryAmount: 645,
    notes: 'Paid in cash',
    paidLeaveBalance: 5,
    workingWeekdays: [0, 1, 2, 3, 4, 5, 6],
  });

  const counter = await business.openTill(undefined, manager);
  await counter.own.enterWorkplace(own);
  const known = async () => {
    const found = await counter.own.employeeService.getEmployee(ana.id);
    return found && [found.fullName, found.salaryAmount];
  };
  const shows = (salary: number | undefined) => async () =>
    JSON.stringify(await known()) === JSON.stringify(['Ana Cruz', salary]);
  await until(shows(645));
  await counter.own.roleManagementService.getEffectiveAccess(own.role, own);

  const keys = office.own.resolveRolePermissions(own.role, undefined, session);
  const withoutWages = keys.filter((key) => key !== 'payroll.view');
  await rights.saveRolePermissions(own.role, withoutWages, session);
  expect(await until(shows(undefined))).toBeLessThan(3000);

  // The counter has no wages, and leaves them as they are when it writes down an address.
  counter.setOnline(false);
  await counter.own.employeeService.updateEmployee(ana.id, { address: 'Brgy. Malanday' });
  await staff.updateEmployee(ana.id, { salaryAmount: 700 });
  await rights.saveRolePermissions(own.role, keys, session);
  counter.setOnline(true);
  await until(shows(700));
  expect(await counter.own.employeeService.getEmployee(ana.id)).toMatchObject({
    salaryType: 'daily_rate',
    notes: 'Paid in cash',
    address: 'Brgy. Malanday',
  });
  await until(async () => (await staff.getEmployee(ana.id))?.address !== undefined);
  expect(await staff.getEmployee(ana.id)).toMatchObject({ salaryAmount: 700, notes: 'Paid in cash' });

  // Both devices mark days off apart from each other. The day that both know is taken once.
  const devices = [office, counter];
  for (const device of devices) device.setOnline(false);
  for (const [index, { own: device }] of devices.entries()) {
    for (const days of [1, 2 + index]) {
      const day = { branch: session, employee: ana, date: businessDateIn(days) };
      await device.attendanceService.edit({ ...day, changes: { status: 'paid_leave' } });
    }
  }
  for (const device of devices) device.setOnline(true);
  for (const { own: device } of devices) {
    await until(async () => (await device.employeeService.getEmployee(ana.id))?.paidLeaveBalance === 2);
  }
  await business.end();
});

test('wages and addresses leave a shared device with the owner, also without a network, and come back with them', async () => {
  const business = await openTestBusiness({ load });
  const { session } = business;
  const tablet = await business.openTill();
  const { own } = tablet;
  await own.enterWorkplace(session);
  const hire = (fullName: string) =>
    own.employeeService.createEmployee({ ...session, fullName, role: 'cashier', salaryAmount: 645 });
  const [ana, ben] = [await hire('Ana Cruz'), await hire('Ben Lim')];
  const kept = async (sql: string) => (await own.readRows<{ id: string }>(sql, [])).map(({ id }) => id);
  const waiting = () => kept(`SELECT id FROM waiting WHERE queue = 'personnel_files'`);
  await until(async () => (await waiting()).length === 0);

  tablet.setOnline(false);
  await own.employeeService.updateEmployee(ben.id, { address: 'Brgy. Malanday' });
  await own.leaveWorkplace();
  // The device keeps the change that only it knows.
  expect(await kept('SELECT id FROM personnel_files')).toEqual([ben.id]);
  expect((await own.employeeService.getEmployee(ana.id))?.fullName).toBe('Ana Cruz');

  await own.enterWorkplace(session);
  tablet.setOnline(true);
  const { email } = (await business.shop.device.auth.getUser()).data.user ?? {};
  await tablet.cloud.auth.signInWithPassword({ email: email ?? '', password: 'one of many shelves' });
  await until(async () => (await own.employeeService.getEmployee(ana.id))?.salaryAmount === 645);
  await until(async () => (await waiting()).length === 0);
  await own.leaveWorkplace();
  expect(await kept('SELECT id FROM personnel_files UNION ALL SELECT id FROM sent_copies')).toEqual([]);
  await business.end();
});
