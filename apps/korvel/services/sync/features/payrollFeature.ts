import type { FeatureSnapshot } from '@/apps/korvel/services/cloud/syncRegistry';
import { featureMoney, MAX_FEATURE_ROWS, newestFirst, sourceTimeOf, sumOf } from './featureFormats';

export interface MonitoredEmployee {
  id: string;
  fullName: string;
  paySchedule?: string;
  payrollScheduleRule?: { datesOfMonth?: number[]; weekdays?: number[] };
  salaryAmount?: number;
  allowanceAmount?: number;
  deductionAmount?: number;
  cashAdvanceDeduction?: number;
  updatedAt?: string;
  createdAt?: string;
}

export interface MonitoredPay {
  grossPay: number;
  deductionTotal: number;
  bonusTotal: number;
  allowanceTotal: number;
  commissionTotal: number;
  netPay: number;
  status: string;
}

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

export function payScheduleText({ paySchedule, payrollScheduleRule: rule }: MonitoredEmployee): string {
  if (rule?.datesOfMonth?.length) {
    const dates = rule.datesOfMonth.map((date) => (date === 31 ? 'last' : date)).join(', ');
    return `${paySchedule || 'scheduled'} · day ${dates}`;
  }
  if (rule?.weekdays?.length) {
    return `${paySchedule || 'weekly'} · ${rule.weekdays.map((day) => WEEKDAYS[day] ?? day).join(', ')}`;
  }
  return paySchedule?.replaceAll('_', ' ') || 'Schedule not set';
}

/** An employee's pay of the period: as recorded, or forecast from the employee's own terms. */
export function payOf(employee: MonitoredEmployee, pay: MonitoredPay | undefined) {
  const allowance = employee.allowanceAmount ?? 0;
  const gross = pay?.grossPay ?? (employee.salaryAmount ?? 0) + allowance;
  const deductions =
    pay?.deductionTotal ?? (employee.deductionAmount ?? 0) + (employee.cashAdvanceDeduction ?? 0);
  return {
    gross,
    deductions,
    extras: pay ? pay.bonusTotal + pay.allowanceTotal + pay.commissionTotal : allowance,
    net: pay?.netPay ?? Math.max(0, gross - deductions),
    status: pay?.status ?? 'forecast',
  };
}

/** `payOfPeriod` holds the current period's records by employee id. */
export function payrollFeature(
  employees: readonly MonitoredEmployee[],
  payOfPeriod: ReadonlyMap<string, MonitoredPay>,
): Omit<FeatureSnapshot, 'featureKey'> {
  const pays = newestFirst(employees).map((employee) => ({
    employee,
    ...payOf(employee, payOfPeriod.get(employee.id)),
  }));
  return {
    title: 'Payroll',
    summary: 'What the current period pays.',
    kpis: [
      { label: 'Employees', value: String(employees.length) },
      { label: 'Gross pay', value: featureMoney(sumOf(pays, (pay) => pay.gross)) },
      { label: 'Net pay', value: featureMoney(sumOf(pays, (pay) => pay.net)) },
    ],
    rows: pays.slice(0, MAX_FEATURE_ROWS).map(({ employee, gross, extras, deductions, net, status }) => ({
      id: employee.id,
      title: employee.fullName,
      subtitle: payScheduleText(employee),
      value: featureMoney(net),
      meta: `Gross ${featureMoney(gross)} · bonus/allowance ${featureMoney(extras)} · deductions ${featureMoney(deductions)}`,
      status,
    })),
    sourceUpdatedAt: sourceTimeOf(employees),
  };
}
