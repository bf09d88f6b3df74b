/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, sessionOf, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./staffVouchers') as typeof import('./staffVouchers')),
  ...(require('@/apps/korvel/services/settings/mealConsent') as typeof import('@/apps/korvel/services/settings/mealConsent')),
  ...(require('@/apps/korvel/services/settings/mealPins') as typeof import('@/apps/korvel/services/settings/mealPins')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('the cloud hears of the PIN with which somebody agreed to a meal, and the owner of the meal without one', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { session, cloud, shop } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
  const [office, till] = [await business.openTill(), await business.openTill(undefined, worker)];
  await office.own.enterWorkplace(session);
  await till.own.enterWorkplace({ ...sessionOf(worker), ...branch });
  const { employeeService } = office.own;
  const liza = await employeeService.createEmployee({
    ...branch,
    fullName: 'Liza Reyes',
    role: 'cashier',
    appRole: 'cashier',
    appRoleEnabled: true,
  });
  await employeeService.resetAppPin(liza.id, '2468');
  const known = () => till.own.employeeService.getEmployee(liza.id);
  await until(async () => Boolean((await known())?.localPin));
  await until(async () => !(await office.hasUnsent()));

  const meal = { ...branch, businessVertical: 'cafe', employee: liza, deductsOnPayroll: true } as const;
  const charge = (key: string, amount: number) =>
    till.own.recordStaffVoucher({ ...meal, key, amount, accountingKind: 'staff_charge' });
  await until(() => till.own.agreeToMeal(branch, liza.id, 'employee', '2468'));
  await charge('agreed', 120);
  // A device that has been tampered with would say so.
  till.own.noteMealConsent(liza.id, 'nobody');
  await charge('alone', 90);
  const sql = `select (record -> 'amount')::float as amount, record ->> 'name' as name from korvel_to_look_at`;
  const sold = `select from korvel_transactions where record_payload ? 'staffVoucherKind'`;
  await until(async () => (await cloud.sql(sold)).length === 2 && (await cloud.sql(sql)).length === 1);
  expect(await cloud.sql(sql)).toEqual([{ amount: 90, name: 'Liza Reyes' }]);
  await business.end();
});
