import { payCharges } from '@/apps/korvel/offline/payroll/payRecords';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { agreeToMeal, pinsForMeal } from '@/apps/korvel/services/settings/mealPins';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { pageStaffVouchers, recordStaffVoucher } from './staffVouchers';

const scope = { businessId: 'shop', branchId: 'main' };
const owner = { ...scope, userId: 'nena', role: 'owner' } as const;
const meal = { ...scope, businessVertical: 'cafe', amount: 120, deductsOnPayroll: true } as const;

test('a cashier charges a meal to a colleague only with their PIN, and a voided one is owed no more', async () => {
  jest.useFakeTimers({ advanceTimers: true });
  await enterWorkplace(owner);
  const liza = await employeeService.createEmployee({
    ...scope,
    fullName: 'Liza Reyes',
    role: 'cashier',
    appRoleEnabled: true,
    appRole: 'cashier',
  });
  await employeeService.resetAppPin(liza.id, '2468');
  await enterWorkplace({ ...scope, userId: 'ben', role: 'cashier' });
  const charge = { ...meal, employee: liza, accountingKind: 'staff_charge' } as const;
  await expect(recordStaffVoucher({ ...charge, key: 'a' })).rejects.toThrow(
    'Ask Liza Reyes for their PIN first',
  );
  // On the house, nobody's pay is touched.
  await recordStaffVoucher({ ...charge, key: 'b', accountingKind: 'employer_allowance' });
  expect(await payCharges.count(scope)).toBe(0);

  expect(await pinsForMeal(scope, liza.id)).toEqual(['employee']);
  expect(await agreeToMeal(scope, liza.id, 'employee', '1357')).toBe(false);
  expect(await agreeToMeal(scope, liza.id, 'employee', '2468')).toBe(true);
  // Pressed again after an answer that got lost.
  const [sale] = await Promise.all([1, 2].map(() => recordStaffVoucher({ ...charge, key: 'a' })));
  expect(await payCharges.find(scope)).toMatchObject([{ employeeId: liza.id, total: 120, createdBy: 'ben' }]);
  // One PIN is for one meal.
  await expect(recordStaffVoucher({ ...charge, key: 'c' })).rejects.toThrow('Ask Liza Reyes');
  const { records } = await pageStaffVouchers(scope);
  expect(records.map(({ accountingKind, isOnPay }) => [accountingKind, isOnPay]).sort()).toEqual([
    ['employer_allowance', false],
    ['staff_charge', true],
  ]);
  await enterWorkplace(owner);
  if (sale) await voidSale(sale, 'Wrong item', approvedBy('Manager PIN'));
  expect(await payCharges.find(scope)).toMatchObject([{ total: 0 }]);
});
