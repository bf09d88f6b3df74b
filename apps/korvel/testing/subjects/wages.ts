import type { AttendanceStatus } from '@/apps/korvel/offline/attendance/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import type { Subject } from '@/apps/korvel/testing/schedule';
import { dayAfter } from '@/platform/values/businessDate';

const load = () => ({
  ...(require('@/apps/korvel/offline/employees/employeeCache') as typeof import('@/apps/korvel/offline/employees/employeeCache')),
  ...(require('@/apps/korvel/offline/employees/storeEmployee') as typeof import('@/apps/korvel/offline/employees/storeEmployee')),
  ...(require('@/apps/korvel/offline/employees/employeeRules') as typeof import('@/apps/korvel/offline/employees/employeeRules')),
  ...(require('@/apps/korvel/offline/payroll/payState') as typeof import('@/apps/korvel/offline/payroll/payState')),
  ...(require('@/apps/korvel/offline/store/businessFile') as typeof import('@/apps/korvel/offline/store/businessFile')),
  ...(require('@/apps/korvel/services/attendance/attendanceService') as typeof import('@/apps/korvel/services/attendance/attendanceService')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/payroll/loanService') as typeof import('@/apps/korvel/services/payroll/loanService')),
  ...(require('@/apps/korvel/services/payroll/payRun') as typeof import('@/apps/korvel/services/payroll/payRun')),
  ...(require('@/apps/korvel/services/payroll/payrollService') as typeof import('@/apps/korvel/services/payroll/payrollService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Own = ReturnType<typeof load>;

const people = {
  Ana: '0b9f5d1e-4c3a-4f7e-8d21-6a5b4c3d2e21',
  Ben: '1c8e6d2f-5b4c-4a8d-9e32-7b6c5d4e3f32',
};
/** Days to come are marked without the owner's PIN, and no device's clock reaches them. */
const weeks = ['2028-01-10', '2028-01-17'].map((startsAt) => ({
  mode: 'weekly' as const,
  startsAt,
  endsAt: dayAfter(startsAt, 5),
}));
const CREDIT = 20;
const centavos = (pesos: number) => Math.round(pesos * 100);

/**
 * Two people who are paid by the week, by whoever is near: leave is marked, money lent and brought back, pay handed out, voided and
 * revised on devices that are apart. Whatever was handed out is in the books.
 */
export function wages(session: KorvelSession & BranchScope): Subject<Own> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  /** The money that the employees have, by the id of the payment. */
  const handedOut = new Map<string, number>();

  const rowsOf = async (own: Own) => {
    const runs = [];
    for (const week of weeks) runs.push(...(await own.payRunService.list([branch], week)).rows);
    return runs;
  };
  const windowOf = ({ record }: PayRunRow) =>
    weeks.find(({ startsAt }) => startsAt === record.from) ?? weeks[0];

  async function act(own: Own, random: () => number) {
    const oneOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
    const chance = random();
    const employee = await own.employeeService.getEmployee(oneOf(Object.values(people)));
    if (!employee) throw new Error('This device knows who works here.');
    if (chance < 0.25) {
      const date = dayAfter(oneOf(weeks).startsAt, Math.floor(random() * 6));
      const status = oneOf<AttendanceStatus>(['paid_leave', 'paid_leave', 'unpaid_leave', 'half_day']);
      await own.attendanceService.edit({ branch, employee, date, changes: { status } });
      return;
    }
    if (chance < 0.35) {
      const amount = Math.ceil(random() * 2000);
      const loan = { amount, monthlyDeduction: Math.ceil(amount / 3), reason: 'School' };
      await own.loanService.addLoan({ ...branch, ...loan, employeeId: employee.id });
      return;
    }
    if (chance < 0.4) {
      const charges = await own.payrollService.listDeductionSchedules(branch);
      const { id, owed = 0 } = charges.find((charge) => (charge.owed ?? 0) > 0) ?? {};
      if (id) await own.loanService.recordPayment(id, Math.ceil(random() * owed));
      return;
    }
    if (chance < 0.45) {
      const change =
        random() < 0.7
          ? { salaryAmount: 3000 + Math.ceil(random() * 999) }
          : { paidLeaveBalance: Math.ceil(random() * CREDIT) };
      await own.employeeService.updateEmployee(employee.id, change);
      return;
    }
    const row = oneOf(await rowsOf(own));
    const week = windowOf(row) as (typeof weeks)[number];
    if (chance < 0.55) {
      const bonus = { type: 'bonus', label: 'Bonus', amount: Math.ceil(random() * 500) } as const;
      await own.payRunService.decide(row, week, { items: { [oneOf(['x', 'y'])]: bonus } });
    } else if (chance < 0.8) {
      const [result] = await own.payRunService.release([row], week, { method: 'cash' });
      const payment = result?.pay && own.payStateOf(result.pay.record).payments.at(-1);
      if (payment && !result?.wasPaid) handedOut.set(payment.id, centavos(payment.amount));
    } else if (chance < 0.9) {
      const { record } = await own.payrollService.getPayrollRecord(row.id);
      await own.payrollService.cancelPayroll(row.id, 'It came back');
      for (const { id } of own.payStateOf(record).payments) handedOut.delete(id);
    } else await own.payrollService.revisePayrollToDraft(row.id);
  }

  const read = async (own: Own, tally?: Iterable<number>) => {
    const rows = await rowsOf(own);
    const told = rows.map(({ record, status, revision, payslip, handedOut: out, earnedSince, owedAfter }) =>
      [record.employeeName, record.from, status, revision, payslip.net, out, earnedSince, owedAfter].join(
        ' ',
      ),
    );
    const credits = Object.entries(people).map(async ([name, id]) => {
      const { paidLeaveBalance } = (await own.employeeService.getEmployee(id)) ?? {};
      return `${name} has ${paidLeaveBalance} days of leave`;
    });
    const amounts = [...(tally ?? rows.map((row) => centavos(row.handedOut)))];
    const sum = amounts.reduce((all, amount) => all + amount, 0);
    return [...told.sort(), ...(await Promise.all(credits)), `${sum} handed out`];
  };

  return {
    load,
    async open(own) {
      await own.enterWorkplace(session);
      for (const [fullName, id] of Object.entries(people)) {
        // Whichever devices are apart know the same people.
        if (await own.employeeById(id)) continue;
        const paid = {
          payrollEnabled: true,
          salaryType: 'fixed_salary',
          salaryAmount: 3000,
        };
        const worker = {
          ...branch,
          ...paid,
          fullName,
          role: 'cashier',
          paySchedule: 'weekly',
          hireDate: '2025-01-06',
          shiftStart: '08:00',
          shiftEnd: '17:00',
          paidLeaveBalance: CREDIT,
        } as Parameters<Own['newEmployee']>[0];
        const employee = own.newEmployee(worker, id, '2025-01-06T00:00:00.000Z', '2025-01-06');
        await own.writeTogether((together) => own.storeEmployee(undefined, employee, together));
      }
    },
    act: (own, random) =>
      act(own, random).catch((refusal: Error) => {
        if (refusal.constructor.name !== 'UserActionError') throw refusal;
      }),
    read: (own) => read(own),
    expected: (own) => read(own, handedOut.values()),
    evidence: {
      onDevice: ['pay_records', 'pay_charges', 'pay_repayments', 'attendance_entries', 'personnel_files'],
      inCloud: ['korvel_payroll_records', 'korvel_payroll_charges', 'korvel_attendance_entries'],
    },
  };
}
