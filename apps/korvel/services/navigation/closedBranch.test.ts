/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/workspace/closedBranches') as typeof import('@/apps/korvel/offline/workspace/closedBranches')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/monitoring/leftInBranch') as typeof import('@/apps/korvel/services/monitoring/leftInBranch')),
  ...(require('@/apps/korvel/services/navigation/routeAccess') as typeof import('@/apps/korvel/services/navigation/routeAccess')),
  ...(require('@/apps/korvel/services/session/login/quickPinLogin') as typeof import('@/apps/korvel/services/session/login/quickPinLogin')),
  ...(require('@/apps/korvel/services/session/setup/businessBranchOptions') as typeof import('@/apps/korvel/services/session/setup/businessBranchOptions')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a device in a branch that is closed meanwhile sells no more, and what is owed there can be settled', async () => {
  const business = await openTestBusiness({ load });
  const { session, cloud } = business;
  const cafe = { businessId: session.businessId, branchId: randomUUID() };
  await cloud.sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${cafe.branchId}', '${cafe.businessId}', 'Café')`,
  );
  const { own, ...till } = await business.openTill();
  till.stopSync();
  const there = { ...session, ...cafe };
  await own.enterWorkplace(there);
  till.startSync(there, 'retail');
  const ana = await own.employeeService.createEmployee({
    ...cafe,
    fullName: 'Ana',
    role: 'cashier',
    appRoleEnabled: true,
    salaryType: 'fixed_salary',
    salaryAmount: 5000,
    payrollEnabled: true,
    attendanceEnabled: false,
    hireDate: '2026-01-05',
  });
  await own.employeeService.createEmployee({
    ...cafe,
    fullName: 'Ben',
    role: 'cashier',
    salaryType: 'fixed_salary',
    salaryAmount: 9000,
    payrollEnabled: true,
    attendanceEnabled: false,
    hireDate: '2026-01-05',
    paySchedule: 'monthly',
  });
  await cloud.sql(
    `insert into korvel_bills (business_id, branch_id, name, amount) values ('${cafe.businessId}', '${cafe.branchId}', 'Rent', 6780)`,
  );
  expect(await own.leftInBranch(cafe)).toEqual([
    expect.stringContaining('2 people are still to be paid ₱'),
    '1 bill is unpaid.',
  ]);

  await own.employeeService.resetAppPin(ana.id, '258036');
  const enterByPin = async () => (await own.listQuickPinStaff()).map(({ fullName }) => fullName);
  expect(await enterByPin()).toEqual(['Ana']);

  const opens = async (route: string) => {
    const access = own.createRouteAccess(route);
    await access.decided();
    return access.getSnapshot().decision.status;
  };
  expect(await opens('/korvel/pos')).toBe('allowed');
  await cloud.sql(`update korvel_branches set status = 'archived' where id = '${cafe.branchId}'`);
  await until(() => own.isClosedBranch(cafe));
  expect([await opens('/korvel/pos'), await opens('/korvel/payroll'), await opens('/korvel/cash')]).toEqual([
    'blocked',
    'allowed',
    'allowed',
  ]);
  const [option] = await own.listBusinessBranchOptions('owner', { withClosed: true });
  expect(option?.branches.map(({ branchName, isClosed }) => [branchName, isClosed])).toEqual([
    [expect.any(String), undefined],
    ['Café', true],
  ]);

  // The owner leaves the device there, and it is told nothing more.
  till.stopSync();
  till.setOnline(false);
  await own.leaveWorkplace();
  expect(await enterByPin()).toEqual([]);
  const known = { ...ana, pinLoginEnabled: true };
  await expect(own.openQuickPinSession(known, '258036')).rejects.toThrow('has closed this branch');
  await business.end();
});
