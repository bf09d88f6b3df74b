import type { Employee, PaySchedule } from '@/apps/korvel/offline/employees/types';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import type { GovernmentDeductionPlan } from './monthlyShare';
import { contributionsOf, type MonthlyContribution, payRulesOn } from './payRules';

export interface GovernmentPlanDraft {
  declaredSalary: string;
  cadence: GovernmentDeductionPlan['cadence'];
  /** 31 is each month's last day. */
  datesOfMonth: number[];
  /** 0 is Sunday. */
  weekdays: number[];
  splitMode: NonNullable<GovernmentDeductionPlan['splitMode']>;
  /** The amounts by the date or weekday that they are for. */
  splitValues: Readonly<Record<string, string>>;
}

export const isByDate = (cadence: GovernmentDeductionPlan['cadence']): boolean =>
  cadence === 'monthly' || cadence === 'semi_monthly';

export const payDatesOf = ({ cadence, datesOfMonth, weekdays }: GovernmentPlanDraft): readonly number[] =>
  isByDate(cadence) ? datesOfMonth : weekdays;

/** Nothing is split over a single day. */
const splitOf = (draft: GovernmentPlanDraft) => (payDatesOf(draft).length > 1 ? draft.splitMode : 'equal');

const DAYS_A_MONTH = 26;

/** How often a salary is paid. */
const PAYDAYS_A_MONTH: Readonly<Record<PaySchedule, number>> = {
  monthly: 1,
  semi_monthly: 2,
  weekly: 52 / 12,
  daily: DAYS_A_MONTH,
};

/** Works out somebody's pay for a month: a salary is that of one payday. */
export function monthlySalaryOf({
  salaryType,
  salaryAmount: rate = 0,
  paySchedule = 'semi_monthly',
}: Pick<Employee, 'salaryType' | 'salaryAmount' | 'paySchedule'>): number {
  if (salaryType === 'daily_rate') return rate * DAYS_A_MONTH;
  if (salaryType === 'hourly_rate') return rate * 8 * DAYS_A_MONTH;
  return salaryType === 'fixed_salary' ? roundMoney(rate * PAYDAYS_A_MONTH[paySchedule]) : rate;
}

/** The part of a month's salary that each payday brings. */
export const salaryOfPayday = (monthlySalary: number, paySchedule: PaySchedule): number =>
  roundMoney(monthlySalary / PAYDAYS_A_MONTH[paySchedule]);

export interface GovernmentEstimate {
  shares: readonly MonthlyContribution[];
  /** The sum that all of them take off a month's pay. */
  employeeTotal: number;
}

export function estimateOf(monthlySalary: number): GovernmentEstimate {
  const shares =
    monthlySalary > 0 ? contributionsOf(monthlySalary, payRulesOn(philippineBusinessDate())) : [];
  return { shares, employeeTotal: shares.reduce((sum, { employee }) => sum + employee, 0) };
}

/** Leaves `declaredSalary` empty where the plan's salary is that of the rate: it goes on following the rate. */
export function governmentPlanDraftOf(
  plan: GovernmentDeductionPlan | undefined,
  monthlySalary = 0,
): GovernmentPlanDraft {
  const { declaredMonthlySalary, cadence = 'monthly', splitMode = 'equal', splitValues = [] } = plan ?? {};
  const datesOfMonth = plan?.datesOfMonth?.length ? [...plan.datesOfMonth] : [31];
  const weekdays = plan?.weekdays?.length ? [...plan.weekdays] : [5];
  const keys = isByDate(cadence) ? datesOfMonth : weekdays;
  return {
    declaredSalary:
      declaredMonthlySalary && declaredMonthlySalary !== monthlySalary ? String(declaredMonthlySalary) : '',
    cadence,
    datesOfMonth,
    weekdays,
    splitMode,
    splitValues: Object.fromEntries(keys.map((key, index) => [key, String(splitValues[index] ?? '')])),
  };
}

export const governmentPlanFromDraft = (
  draft: GovernmentPlanDraft,
  fallbackMonthlySalary: number,
): GovernmentDeductionPlan => ({
  declaredMonthlySalary: readAmount(draft.declaredSalary) || fallbackMonthlySalary,
  cadence: draft.cadence,
  ...(isByDate(draft.cadence) ? { datesOfMonth: draft.datesOfMonth } : { weekdays: draft.weekdays }),
  splitMode: splitOf(draft),
  splitValues: payDatesOf(draft).map((day) => readAmount(draft.splitValues[day] ?? '')),
});

/** Says what is wrong with the plan, if anything. */
export function validateGovernmentPlan(draft: GovernmentPlanDraft): string | undefined {
  const days = payDatesOf(draft);
  if (days.length === 0) return 'Choose at least one government deduction date.';
  const typed = splitOf(draft) === 'equal' ? [] : days.map((day) => draft.splitValues[day] ?? '');
  if (![draft.declaredSalary, ...typed].every((text) => readAmount(text) >= 0)) {
    return 'Enter an amount in pesos.';
  }
  if (splitOf(draft) !== 'percentage') return undefined;
  const sum = days.reduce((total, day) => total + readAmount(draft.splitValues[day] ?? ''), 0);
  if (Math.abs(sum - 100) <= 0.01) return undefined;
  return fillText('Government deduction percentages must total 100% (currently {sum}%).', {
    sum: sum.toFixed(2),
  });
}

/** Divides a month's amount over the pay dates, as pays do it. */
export function scheduledAmounts(total: number, draft: GovernmentPlanDraft): number[] {
  const days = payDatesOf(draft);
  const typed = (day: number | undefined) => readAmount(draft.splitValues[day ?? ''] ?? '');
  const first = Math.min(total, typed(days[0]));
  return days.map((day, index) => {
    if (splitOf(draft) === 'percentage') return (total * typed(day)) / 100;
    if (splitOf(draft) === 'equal') return total / days.length;
    return index === 0 ? first : (total - first) / (days.length - 1);
  });
}

/** The contributions of a plan as deductions that pays take each month. */
export function governmentScheduleItems(plan: GovernmentDeductionPlan) {
  const salary = plan.declaredMonthlySalary ?? 0;
  return estimateOf(salary)
    .shares.filter(({ employee }) => employee > 0)
    .map(({ label, employee }) => ({
      label,
      amount: employee,
      notes: fillText('Auto-estimated from declared monthly salary {salary}.', {
        salary: formatPeso(salary),
      }),
    }));
}
