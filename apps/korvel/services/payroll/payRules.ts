import { roundMoney } from '@/platform/values/money';

interface Share {
  /** The salary that counts for the share is held between these two, and rounded to whole steps. */
  least: number;
  most: number;
  step?: number;
  employee: number;
  employer: number;
}

export interface PayRules {
  /** Every payslip names the rules by which it was worked out. */
  id: string;
  from: string;
  sss: Share;
  philHealth: Share;
  pagIbig: Share;
  /** The tax on a year's pay: what is above a step is taxed at its rate, beside the tax on all below. */
  tax: ReadonlyArray<{ above: number; rate: number; onBelow: number }>;
  /** What an hour of overtime is paid, as a part of an hour's pay. */
  overtime: number;
  /** The number of hours by which a day's pay is divided for an hour's. */
  hoursOfDay: number;
}

/**
 * All that the law changes from time to time. A new year's rules are a new entry at the end; earlier pays keep theirs.
 */
const PAY_RULES: readonly [PayRules, ...PayRules[]] = [
  {
    id: 'ph-2026',
    from: '2026-01-01',
    sss: { least: 5000, most: 35_000, step: 500, employee: 0.05, employer: 0.1 },
    philHealth: { least: 10_000, most: 100_000, employee: 0.025, employer: 0.025 },
    pagIbig: { least: 0, most: 10_000, employee: 0.02, employer: 0.02 },
    tax: [
      { above: 250_000, rate: 0.15, onBelow: 0 },
      { above: 400_000, rate: 0.2, onBelow: 22_500 },
      { above: 800_000, rate: 0.25, onBelow: 102_500 },
      { above: 2_000_000, rate: 0.3, onBelow: 402_500 },
      { above: 8_000_000, rate: 0.35, onBelow: 2_202_500 },
    ],
    overtime: 1.1,
    hoursOfDay: 8,
  },
];

/** A pay follows the rules of its last day. */
export const payRulesOn = (date: string): PayRules =>
  PAY_RULES.findLast(({ from }) => from <= date) ?? PAY_RULES[0];

/** What overtime is paid, whether the hours come from the clock or somebody typed them. */
export const overtimePay = (hours: number, hourlyRate: number, times: number): number =>
  roundMoney(hours * hourlyRate * times);

export interface MonthlyContribution {
  label: string;
  /** The salary that counts for it. */
  basis: number;
  employee: number;
  employer: number;
}

/** Works out what the state takes each month from such a monthly salary; nothing is rounded. */
export function contributionsOf(salary: number, { sss, philHealth, pagIbig, tax }: PayRules) {
  const of = (label: string, { least, most, step = 0, employee, employer }: Share): MonthlyContribution => {
    const counted = step ? Math.round(salary / step) * step : salary;
    const basis = salary > 0 ? Math.min(most, Math.max(least, counted)) : 0;
    return { label, basis, employee: basis * employee, employer: basis * employer };
  };
  const shares = [
    of('Gov SSS employee share', sss),
    of('Gov PhilHealth employee share', philHealth),
    of('Gov Pag-IBIG employee share', pagIbig),
  ];
  const mandatory = shares.reduce((sum, { employee }) => sum + employee, 0);
  const taxable = Math.max(0, 12 * (salary - mandatory));
  const step = tax.findLast(({ above }) => taxable > above);
  const annual = step ? step.onBelow + (taxable - step.above) * step.rate : 0;
  return [
    ...shares,
    { label: 'Gov BIR withholding tax', basis: taxable, employee: annual / 12, employer: 0 },
  ] satisfies MonthlyContribution[];
}
