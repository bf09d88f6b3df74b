import { recordCashMovement } from '@/apps/korvel/services/cash/cashMovements';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { deductionSchedules } from '@/apps/korvel/services/payroll/deductionSchedules';
import { loanService } from '@/apps/korvel/services/payroll/loanService';
import { payRunService } from '@/apps/korvel/services/payroll/payRun';
import { payWindowOn } from '@/apps/korvel/services/payroll/payWindow';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { pageActivities } from './activityFeed';
import { countActivities } from './activityTabs';

const branch = { businessId: 'shop', branchId: 'main' };

beforeEach(() =>
  jest.useFakeTimers({
    now: Date.parse('2026-06-13T09:00:00+08:00'),
    doNotFake: ['setImmediate', 'nextTick'],
  }),
);
afterEach(() => jest.useRealTimers());

async function told(isPassedOn = false) {
  const { events } = await pageActivities(branch, { isPassedOn });
  return events.map(({ title, description }) => `${title}: ${description}`).sort();
}

test('the timeline tells of all money that staff were given, and only those who may see pay', async () => {
  await enterWorkplace({ userId: 'nena', firstName: 'Nena', ...branch, role: 'owner' });
  const { id: employeeId } = await employeeService.createEmployee({
    ...branch,
    fullName: 'Ana Cruz',
    role: 'cashier',
    payrollEnabled: true,
    attendanceEnabled: false,
    salaryType: 'fixed_salary',
    salaryAmount: 3000,
    hireDate: '2026-01-05',
  });
  const week = payWindowOn('2026-06-12', 'weekly');
  await payRunService.release((await payRunService.list([branch], week)).rows, week, { method: 'cash' });
  const lent = { ...branch, employeeId, amount: 3000, monthlyDeduction: 500, reason: 'Loan' };
  const { id: loan } = await loanService.addLoan(lent);
  await loanService.changeLoan(loan, { amount: 300 });
  await loanService.recordPayment(loan, 200);
  await loanService.recordPayment(loan, 2000);
  const [mistyped] = (await loanService.listPayments(loan)).filter(({ amount }) => amount === 2000);
  await loanService.takeBackPayment(mistyped?.id ?? '');
  const advance = { ...branch, employeeId, label: 'Cash advance', amount: 700 };
  await deductionSchedules.createDeductionSchedule({ ...advance, frequency: 'one_time' });
  await recordCashMovement(branch, 'in', { amount: 500, remarks: 'Change' });
  await recordCashMovement(branch, 'out', { amount: 50, remarks: 'Yelo' });

  const ofDrawer = [
    'Cash in: Change · ₱500.00 · Nena',
    'Cash out: Yelo · ₱50.00 · Nena',
    expect.stringMatching(/^Cashbox session opened/),
  ];
  const ofPay = [
    'Pay released: Ana Cruz · ₱3,000.00 · Cash · Nena',
    'Staff debt added: Ana Cruz · ₱3,000.00 · Loan · Nena',
    'Staff debt added: Ana Cruz · ₱700.00 · Cash advance · Nena',
    'Staff debt corrected: Ana Cruz · ₱3,000.00 → ₱300.00 · Loan · Nena',
    'Staff debt paid: Ana Cruz · ₱200.00 · Loan · Nena',
  ];
  const all = await told();
  expect(all).toEqual(expect.arrayContaining([...ofDrawer, ...ofPay]));
  const days = { from: '2026-06-01', until: '2026-06-30' };
  const sumOf = async () => Object.values(await countActivities(branch, days)).reduce((a, b) => a + b);
  expect(await sumOf()).toBe(all.length);
  // What this device tells others, everybody reads who may see the reports.
  const common = all.filter((text) => !ofPay.includes(text));
  expect(await told(true)).toEqual(common);

  await enterWorkplace({ userId: 'ben', ...branch, role: 'cashier' });
  expect(await told()).toEqual(common);
  expect(await sumOf()).toBe(common.length);
});
