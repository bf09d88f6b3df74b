/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, sessionOf, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('@/apps/korvel/services/employees/roles/roleManagementService') as typeof import('@/apps/korvel/services/employees/roles/roleManagementService')),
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

  const keys = rights.resolveRolePermissions(own.role, undefined, session);
  const withoutWages = keys.filter((key) => key !== 'payroll.view');
  await rights.saveRolePermissions(own.role, withoutWages, session);
  expect(await until(shows(undefined))).toBeLessThan(3000);

  // What this device has not got stays as it is when something beside it is written down.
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
  await business.end();
}, 120_000);
