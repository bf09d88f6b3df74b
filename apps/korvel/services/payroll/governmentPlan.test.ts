import type { Employee } from '@/apps/korvel/offline/employees/records';
import { estimateOf, monthlySalaryOf } from './governmentPlan';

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
