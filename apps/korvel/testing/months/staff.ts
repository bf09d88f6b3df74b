import { centavos, type Moment, oneOf, pesos, type Thing, upTo } from './month';

// Three ways to be paid. All begin at eight, and end at four.

interface Worker {
  name: string;
  salaryType: 'daily_rate' | 'hourly_rate' | 'fixed_salary';
  /** Centavos. */
  rate: number;
}

export const workers: readonly Worker[] = [
  { name: 'Ana Cruz', salaryType: 'daily_rate', rate: 61_600 },
  { name: 'Ben Ramos', salaryType: 'hourly_rate', rate: 8000 },
  { name: 'Carl Go', salaryType: 'fixed_salary', rate: 300_000 },
];

/** Hours after eight when somebody came, and after four when they went. */
export interface WorkedDay {
  late: 0 | 1;
  over: 0 | 2;
}

export const planDay = (random: () => number): WorkedDay | undefined =>
  random() < 0.1 ? undefined : { late: random() < 0.2 ? 1 : 0, over: random() < 0.2 ? 2 : 0 };

/**
 * Answers what such a week is worth, without what is taken off for debts. An hour on top is an hour's pay and
 * a tenth.
 */
export function earned({ salaryType, rate }: Worker, days: ReadonlyArray<WorkedDay | undefined>): number {
  if (salaryType === 'fixed_salary') return rate;
  const hourly = salaryType === 'hourly_rate' ? rate : rate / 8;
  return days.reduce(
    (sum, day) => sum + (day ? hourly * (8 - day.late) + (hourly * day.over * 11) / 10 : 0),
    0,
  );
}

interface Employee extends Thing {
  kind: 'employee';
  id: string;
  /** Among the workers. */
  place: number;
}

interface Loan extends Thing {
  kind: 'loan';
  id: string;
  place: number;
  left: number;
  instalment: number;
}

export async function hire(moment: Moment): Promise<string[]> {
  const { own, month } = moment;
  const ids: string[] = [];
  for (const { name: fullName, salaryType, rate } of workers) {
    const { id } = await own.employeeService.createEmployee({
      ...month.branch,
      fullName,
      salaryType,
      salaryAmount: pesos(rate),
      role: 'cashier',
      payrollEnabled: true,
      paySchedule: 'weekly',
      hireDate: '2025-01-06',
      attendanceEnabled: salaryType !== 'fixed_salary',
      shiftStart: '08:00',
      shiftEnd: '16:00',
    });
    month.keep<Employee>(moment, { kind: 'employee', id, place: ids.length });
    ids.push(id);
  }
  return ids;
}

/** Lends money to somebody, of which each pay takes some back. They may bring money before. */
export async function lendToStaff(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const loan = random() < 0.4 ? month.pick<Loan>(moment, 'loan') : undefined;
  if (loan) {
    const amount = upTo(loan.left, random);
    await own.loanService.recordPayment(loan.id, pesos(amount));
    month.note(moment, { 'owed on loans': -amount });
    loan.left -= amount;
    return loan.left === 0 ? month.end(loan) : month.changed(loan, moment);
  }
  // The first of them answers for the drawers already.
  const employees = month.all<Employee>(moment, 'employee').filter(({ place }) => place > 0);
  const { id: employeeId = '', place = 0 } = oneOf(employees, random) ?? {};
  const [amount, instalment] = [upTo(30_000, random), upTo(10_000, random)];
  const { id } = await own.loanService.addLoan({
    ...month.branch,
    employeeId,
    reason: 'School',
    amount: pesos(amount),
    monthlyDeduction: pesos(instalment),
  });
  month.keep<Loan>(moment, { kind: 'loan', id, place, left: amount, instalment });
  month.note(moment, { 'owed on loans': amount });
}

export async function clock(
  { own, month }: Moment,
  employeeId: string,
  action: 'checked_in' | 'checked_out',
) {
  const employee = await own.employeeService.getEmployee(employeeId);
  if (!employee) throw new Error('This device knows who works here.');
  await own.attendanceService.clock({ branch: month.branch, employee, action });
}

/** Everybody is in touch on that day. */
function takeInstalments(moment: Moment, place: number): number {
  const { month } = moment;
  return month
    .all<Loan>(moment, 'loan')
    .filter((loan) => loan.place === place)
    .reduce((sum, loan) => {
      const taken = Math.min(loan.instalment, loan.left);
      month.note(moment, { 'owed on loans': -taken });
      loan.left -= taken;
      if (loan.left === 0) month.end(loan);
      return sum + taken;
    }, 0);
}

/** The week that ended yesterday, for everybody. What somebody owes comes off, as far as their pay holds it. */
export async function payWeek(
  moment: Moment,
  yesterday: string,
  week: ReadonlyArray<ReadonlyArray<WorkedDay | undefined>>,
): Promise<void> {
  const { own, month, device, day } = moment;
  const window = own.payWindowOn(yesterday, 'weekly');
  const { rows } = await own.payRunService.list([month.branch], window);
  const owed = month.known(device)['owed by staff'] ?? 0;
  const dues = workers.map((worker, index) => {
    const whole = earned(
      worker,
      week.map((people) => people[index]),
    );
    // The first of them answers for the drawers.
    const taken = index === 0 ? Math.min(owed, whole) : 0;
    if (taken > 0) month.note(moment, { 'owed by staff': -taken });
    return whole - taken - takeInstalments(moment, index);
  });
  const told = (text: readonly number[]) => workers.map(({ name }, index) => `${name} ${text[index]}`);
  const rowOf = (name: string) => rows.find(({ employee }) => employee.fullName === name);
  expect(told(workers.map(({ name }) => centavos(rowOf(name)?.due ?? 0)))).toEqual(told(dues));
  const results = await own.payRunService.release(rows, window, { method: 'cash' });
  expect(results.map(({ error }) => error)).toEqual(workers.map(() => undefined));
  month.note(moment, { [`${day} wages`]: dues.reduce((sum, amount) => sum + amount, 0) });
}
