import { payRecords } from '@/apps/korvel/offline/payroll/payRecords';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { dailyRateItems } from './dailyRateItems';
import { loanService } from './loanService';
import { pagePayHistory, payRunService } from './payRun';
import { payrollService } from './payrollService';
import { payWindowOn } from './payWindow';

const branch = { businessId: 'shop', branchId: 'main' };
const as = (role: KorvelRole, userId = 'nena') => enterWorkplace({ userId, ...branch, role });
const week = payWindowOn('2026-06-12', 'weekly');
const cash = { method: 'cash' };

const hire = async (fullName: string, salaryAmount = 3000) => {
  const { id } = await employeeService.createEmployee({
    ...branch,
    fullName,
    role: 'cashier',
    payrollEnabled: true,
    salaryType: 'fixed_salary',
    salaryAmount,
    hireDate: '2026-01-05',
  });
  return employeeService.updateEmployee(id, { attendanceEnabled: false });
};
const run = async (window = week) => (await payRunService.list([branch], window)).rows;

beforeEach(async () => {
  jest.useFakeTimers({
    now: Date.parse('2026-06-13T09:00:00+08:00'),
    doNotFake: ['setImmediate', 'nextTick'],
  });
  await as('owner');
});
afterEach(() => jest.useRealTimers());

test('who is ready is paid, who is not holds up nobody, and a second press pays nobody again', async () => {
  for (const [name, rate] of [
    ['Ana Cruz', 3000],
    ['Ben Lim', 0],
    ['Carl Go', 2400],
  ] as const) {
    await hire(name, rate);
  }
  const rows = await run();
  expect(rows.map(({ due, isReady }) => [due, isReady])).toEqual([
    [3000, true],
    [0, false],
    [2400, true],
  ]);
  const ready = rows.filter(({ isReady }) => isReady);
  // The battery dies after the first; then somebody presses twice.
  await payRunService.release(ready.slice(0, 1), week, cash);
  const twice = [payRunService.release(ready, week, cash), payRunService.release(ready, week, cash)];
  for (const results of await Promise.all(twice)) {
    expect(results.map(({ pay, error }) => [pay?.handedOut, error])).toEqual([
      [3000, undefined],
      [2400, undefined],
    ]);
  }
  expect((await run()).map(({ due, handedOut }) => [due, handedOut])).toEqual([
    [0, 3000],
    [0, 0],
    [0, 2400],
  ]);
  const { records } = await pagePayHistory(
    branch,
    { status: 'all', from: '', to: '', query: 'carl' },
    null,
    9,
  );
  expect(records.map(({ employee }) => employee.fullName)).toEqual(['Carl Go']);
});

test('whoever was left out is not forgotten when the next days begin', async () => {
  await hire('Ana Cruz');
  await hire('Ben Lim');
  const next = payWindowOn('2026-06-19', 'weekly');
  expect(await payRunService.leftBehind([branch], next)).toBeUndefined();
  await payRunService.release((await run()).slice(0, 1), week, cash);
  expect(await payRunService.leftBehind([branch], next)).toEqual({ window: week, count: 1, sum: 3000 });
});

test('nobody is paid another sum than the one that was agreed to', async () => {
  const { id } = await hire('Ana Cruz');
  const seen = await run();
  await loanService.addLoan({
    ...branch,
    employeeId: id,
    amount: 1000,
    monthlyDeduction: 500,
    reason: 'Cash advance',
  });
  expect(await payRunService.release(seen, week, cash)).toMatchObject([
    { error: { message: expect.stringMatching(/^This pay has changed to ₱/) } },
  ]);
  expect(await run()).toMatchObject([{ handedOut: 0, status: 'draft' }]);
});

test('a manager sees why their own pay waits for somebody else', async () => {
  const { id } = await hire('Ana Cruz');
  await as('branch_sales_manager', id);
  expect(await run()).toMatchObject([{ isReady: false, warnings: [{ code: 'own_pay', blocking: true }] }]);
});

test('two devices that paid apart say what was handed out twice', async () => {
  await hire('Ana Cruz');
  await payRunService.release(await run(), week, cash);
  const [row] = await run();
  const paid = row?.record.steps.find(({ kind }) => kind === 'paid');
  if (!row || !paid) throw new Error('Ana was not paid.');
  await payRecords.save([
    { ...row.record, steps: [...row.record.steps, { ...paid, id: 'other', deviceId: 'other' }] },
  ]);
  expect(await run()).toMatchObject([
    {
      handedOut: 6000,
      warnings: [{ code: 'overpaid', message: '₱3,000.00 too much was handed out for these days.' }],
    },
  ]);
});

test('a line that was left out stays out until it is left to itself again', async () => {
  const { id } = await hire('Ana Cruz');
  const meal = await payrollService.createDeductionSchedule({
    ...branch,
    employeeId: id,
    label: 'Staff meal · 2026-06-10',
    amount: 85,
    frequency: 'one_time',
  });
  const net = async () => (await run())[0]?.payslip.net;
  const decide = async (choice: null | 'automatic') => {
    const [row] = await run();
    if (row) await payRunService.decide(row, week, { items: { [`charge:${meal.id}`]: choice } });
    return net();
  };
  expect([await net(), await decide(null), await decide('automatic')]).toEqual([2915, 3000, 2915]);
  // It was somebody else's meal.
  await payrollService.updateDeductionScheduleStatus(meal.id, 'paused');
  expect(await net()).toBe(3000);
});

test('a holiday rate is for who came, and the usual one takes it back', async () => {
  const { id } = await hire('Ana Cruz');
  const employee = await employeeService.updateEmployee(id, {
    attendanceEnabled: true,
    salaryType: 'daily_rate',
    salaryAmount: 600,
    shiftStart: '08:00',
    shiftEnd: '17:00',
  });
  jest.setSystemTime(Date.parse('2026-06-19T18:00:00+08:00'));
  await as('owner');
  const changes = { status: 'present', timeIn: '08:00', timeOut: '17:00' } as const;
  await attendanceService.edit({ branch, employee, date: '2026-06-19', changes });
  const next = payWindowOn('2026-06-19', 'weekly');
  const set = async (rate: number) => {
    const [row] = await run(next);
    if (!row) throw new Error('Ana is missing.');
    const dates = ['2026-06-18', '2026-06-19'];
    await payRunService.decide(row, next, { items: dailyRateItems(row.payslip.days, dates, rate, false) });
    return (await run(next))[0]?.payslip.net;
  };
  expect([await set(1200), await set(600)]).toEqual([1200, 600]);
});
