import type { Employee } from '@/apps/korvel/offline/employees/types';
import { estimateOf, governmentPlanDraftOf, monthlySalaryOf, validateGovernmentPlan } from './governmentPlan';

test.each<Pick<Employee, 'salaryType' | 'salaryAmount' | 'paySchedule'>>([
  { salaryType: 'fixed_salary', salaryAmount: 19_500, paySchedule: 'monthly' },
  { salaryType: 'fixed_salary', salaryAmount: 9_750, paySchedule: 'semi_monthly' },
  { salaryType: 'fixed_salary', salaryAmount: 4_500, paySchedule: 'weekly' },
  { salaryType: 'daily_rate', salaryAmount: 750, paySchedule: 'weekly' },
])('contributions are those of a month, however often somebody is paid: %o', (pay) => {
  const shares = estimateOf(monthlySalaryOf(pay)).shares.map(({ employee }) => employee);
  expect(shares).toEqual(estimateOf(19_500).shares.map(({ employee }) => employee));
  expect(shares[0]).toBeGreaterThan(0);
});

test.each([
  [{ declaredSalary: '19,500' }, undefined],
  [{ declaredSalary: '19,50' }, 'Enter an amount in pesos.'],
  [{ splitMode: 'fixed_then_balance', splitValues: { 15: '5oo' } }, 'Enter an amount in pesos.'],
  [{ splitMode: 'equal', splitValues: { 15: '5oo' } }, undefined],
] as const)('a plan takes only numbers for numbers: %o', (typed, wrong) => {
  const plan = { ...governmentPlanDraftOf(undefined), datesOfMonth: [15, 31], ...typed };
  expect(validateGovernmentPlan(plan)).toBe(wrong);
});
