/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/devices/tillKeys') as typeof import('@/apps/korvel/offline/devices/tillKeys')),
  ...(require('@/apps/korvel/offline/session/declaredRights') as typeof import('@/apps/korvel/offline/session/declaredRights')),
  ...(require('@/apps/korvel/offline/session/permissionKeys') as typeof import('@/apps/korvel/offline/session/permissionKeys')),
  ...(require('@/apps/korvel/services/session/till/tillSignIn') as typeof import('@/apps/korvel/services/session/till/tillSignIn')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/navigation/routeAccess') as typeof import('@/apps/korvel/services/navigation/routeAccess')),
  ...(require('@/apps/korvel/services/session/korvelSession') as typeof import('@/apps/korvel/services/session/korvelSession')),
  ...(require('@/apps/korvel/services/session/login/quickPinLogin') as typeof import('@/apps/korvel/services/session/login/quickPinLogin')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('./requireRight') as typeof import('./requireRight')),
  ...(require('./roleManagementService') as typeof import('./roleManagementService')),
});

const PIN = '258036';

test('whoever enters a till with a PIN may do there what the cloud takes from them, and nothing else', async () => {
  const business = await openTestBusiness({ load });
  const { session } = business;
  const counter = await business.openTill();
  const { own } = counter;
  await own.enterWorkplace(session);
  const roles: KorvelRole[] = [
    'branch_sales_manager',
    'cashier',
    'customer_service',
    'vertical_operator',
    'schedule_supervisor',
  ];
  // Rights that the owner adds to a role are not for the counter either.
  const more: PermissionKey[] = ['pos.use', 'payroll.view', 'settings.manage', 'bills.manage'];
  await own.roleManagementService.saveRolePermissions('vertical_operator', more, session);
  const staff = [];
  for (const role of roles) {
    await own.roleManagementService.openRole(role, session);
    const given = { ...session, fullName: role, role, appRole: role, appRoleEnabled: true };
    const { id } = await own.employeeService.createEmployee(given);
    await own.employeeService.resetAppPin(id, PIN);
    staff.push(id);
  }
  const known = `select from korvel.valid_pins where holder::text in ('${staff.join("','")}')`;
  await until(async () => (await business.cloud.sql(known)).length === staff.length);
  await until(async () => (await own.tillKeyOf(session)) !== undefined);
  await until(async () => (await business.cloud.sql('select from korvel_tills')).length > 0);
  const keys = [...own.PERMISSION_KEYS, ...own.declaredRights().map(({ key }) => key)];

  for (const id of staff) {
    counter.stopSync();
    await own.leaveWorkplace();
    const employee = await own.employeeService.getEmployee(id);
    if (!employee) throw new Error('Nobody was hired.');
    await own.openQuickPinSession(employee, PIN);
    const entered = await own.getKorvelSession();
    if (!entered) throw new Error('Nobody is in.');
    expect(await own.signInTill(entered)).toBe('open');
    const till = (await counter.cloud.auth.getUser()).data.user?.id;
    const taken = await business.cloud.sql<{ right_key: string }>(
      `select distinct right_key from korvel.rights() where place = '${session.branchId}' order by 1`,
      till,
    );
    const held = [];
    for (const key of keys) if (await own.whoMay(key)) held.push(key);
    expect([entered.role, held.sort()]).toEqual([entered.role, taken.map((row) => row.right_key).sort()]);
    expect(held).not.toContain('payroll.view');
    if (held.includes('bills.manage')) {
      await expect(own.requireRight('payroll.view')).rejects.toThrow('Log in with your own account');
      const access = own.createRouteAccess('/korvel/payroll');
      await access.decided();
      expect(access.getSnapshot().decision).toMatchObject({
        status: 'blocked',
        title: 'Log in with your own account to see pay',
      });
    }
  }
  await business.end();
});
