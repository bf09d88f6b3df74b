import type { Employee } from '@/apps/korvel/offline/employees/types';
import { CHARGE, isHalfDay, payStateOf, sumOfMoney } from '@/apps/korvel/offline/payroll/payState';
import type { PayDay, PayLine } from '@/apps/korvel/offline/payroll/types';
import { datesBetween } from '@/apps/korvel/services/attendance/weekSheet';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatAmount } from '@/platform/values/money';
import { weekdayIn } from '@/platform/values/timeTexts';
import { isStaffMeal, payLineText, type Say } from './payLineText';
import type { EmployeePay } from './paysOf';
import { windowText } from './payWindow';

/** The facts from which a paper is made. */
export type Slip = Pick<EmployeePay, 'record' | 'payslip' | 'status' | 'revision' | 'handedOut'>;

export interface PaperLine {
  label: string;
  /** How the amount came about. */
  detail?: string;
  amount: number;
}

export interface PaperDay {
  /** Empty: what belongs to no day. */
  date: string;
  timeIn: string;
  timeOut: string;
  hours: number;
  base: number;
  overtime: number;
  bonus: number;
  deduction: number;
  net: number;
  remarks: string;
  /** A day on which the employee neither had to work nor did. */
  isFree: boolean;
  isAbsent: boolean;
}

/** All that a payslip says, in its reader's language: the same on every paper and on the screen. */
export interface PayslipPaper {
  businessName: string;
  employeeName: string;
  /** "E-4K7Q9 · Stockman" */
  whom: string;
  period: string;
  payDate: string;
  number: string;
  /** The status in English as well, for whoever translates what is drawn. */
  statusName: string;
  status: string;
  isPaid: boolean;
  schedule: string;
  earned: PaperLine[];
  taken: PaperLine[];
  earnings: number;
  deductions: number;
  net: number;
  /** The payments, where the money was handed out in parts or isn't what the payslip says. */
  payments: PaperLine[];
  days: PaperDay[];
  /** How often they came, were late or away, in words: leave only where there was some. */
  counts: ReadonlyArray<readonly [label: string, days: number]>;
  workdays: number;
}

/** More staff meals than this are printed as one line: they would push the rest off the page. */
const MOST_APART = 3;

const number = (value: number) => String(Math.round(value * 100) / 100);
/** "25 min", next to "7 min late", and not "0.42 h". */
function spanText(hours: number): string {
  const minutes = Math.round(hours * 60);
  const parts = [
    [Math.floor(minutes / 60), 'h'],
    [minutes % 60, 'min'],
  ];
  return parts.flatMap(([count, unit]) => (count ? `${count} ${unit}` : [])).join(' ');
}
const isAbsence = ({ status }: PayDay) => status === 'absent' || status === 'unpaid_leave';

const isPrinted = ({ isLeftOut, amount }: PayLine) => !isLeftOut && amount > 0;

function baseDetail({ quantity = 0, rate = 0, of }: PayLine, isHourly: boolean, say: Say): string {
  if (of) return say(fillText('{count} of {all} workdays', { count: number(quantity), all: of }));
  const days = quantity === 1 ? '{count} day × {rate}' : '{count} days × {rate}';
  const unit = isHourly ? '{count} hours × {rate}' : days;
  return say(fillText(unit, { count: number(quantity), rate: formatAmount(rate) }));
}

/** The minutes by which they left early, where that was not half of the day. */
const earlyOf = (day: PayDay): number => (isHalfDay(day) ? 0 : (day.undertimeMinutes ?? 0));

function lostDetail(days: readonly PayDay[], say: Say): string {
  const absent = days.filter(isAbsence).length;
  const late = days.reduce((sum, { lateMinutes }) => sum + lateMinutes, 0);
  const half = days.filter(isHalfDay).length;
  const early = days.reduce((sum, day) => sum + earlyOf(day), 0);
  return [
    absent && `${say('Absent')}: ${absent}`,
    half && `${say('Half-day')}: ${half}`,
    late && say(fillText('{count} min late', { count: late })),
    early && say(fillText('{count} min undertime', { count: early })),
  ]
    .filter(Boolean)
    .join(', ');
}

const shortDate = (date: string) => dayText(date).replace(/,? \d{4}$/, '');

/** Lines of one kind as one, with their days, where each by itself would fill the page. */
function together(lines: readonly PayLine[], label: string, say: Say): PaperLine {
  const dates = lines.map(({ date, label: own }) => date ?? own.split(' · ')[1] ?? '').filter(Boolean);
  return {
    label: say(label),
    detail: dates.map((date) => say(shortDate(date))).join(', '),
    amount: sumOfMoney(lines.map(({ amount }) => amount)),
  };
}

const isOvertime = ({ place }: PayLine) => place.startsWith('overtime:');
/** Whether a place holds what services of a day have earned, or what was given back of it since. */
export const isCommissionAccount = (place: string): boolean => place.startsWith(`${CHARGE}commission:`);

/** Whether a line is what services have earned on one day. */
export const isCommissionOfDay = ({ type, place, quantity }: PayLine) =>
  type === 'commission' && quantity !== undefined && isCommissionAccount(place);

function lineOf(line: PayLine, say: Say): PaperLine {
  const { label, date, amount, reason = '', takenFrom, due, dailyRate } = line;
  const details = [
    dailyRate && say(fillText('Rate set to {amount}', { amount: formatAmount(dailyRate) })),
    takenFrom && say(fillText('from {name}', { name: say(takenFrom) })),
    reason.trim() && say(reason.trim()),
    due && say(fillText('{amount} was due; the pay held no more', { amount: formatAmount(due) })),
  ];
  const detail = details.filter(Boolean).join(' · ');
  return { label: payLineText(label, date, say), amount, ...(detail && { detail }) };
}

function linesOf(lines: readonly PayLine[], days: readonly PayDay[], isHourly: boolean, say: Say) {
  const overtime = lines.filter(isOvertime);
  const commissions = lines.filter(isCommissionOfDay);
  const meals = lines.filter((line) => line.type === 'deduction' && isStaffMeal(line));
  const earned: PaperLine[] = [];
  const taken: PaperLine[] = [];
  for (const line of lines) {
    const into = line.type === 'deduction' ? taken : earned;
    if (line.type === 'base') {
      into.push({ ...lineOf(line, say), detail: baseDetail(line, isHourly, say) });
    } else if (line.place === 'attendance') {
      into.push({ ...lineOf(line, say), detail: lostDetail(days, say) });
    } else if (overtime.includes(line)) {
      if (line !== overtime[0]) continue;
      const hours = overtime.reduce((sum, { quantity = 0 }) => sum + quantity, 0);
      const detail = hours > 0 ? spanText(hours) : undefined;
      into.push({ ...together(overtime, 'Overtime pay', say), detail });
    } else if (commissions.includes(line)) {
      if (line !== commissions[0]) continue;
      const count = commissions.reduce((sum, { quantity = 0 }) => sum + quantity, 0);
      const detail = say(fillText(count === 1 ? '{count} service' : '{count} services', { count }));
      into.push({ ...together(commissions, 'Commission', say), detail });
    } else if (meals.length > MOST_APART && meals.includes(line)) {
      if (line === meals[0]) into.push(together(meals, 'Staff meals', say));
    } else into.push(lineOf(line, say));
  }
  return { earned, taken };
}

const remarkOf = (line: PayLine, say: Say): string => {
  const { label, reason = '', quantity } = line;
  const name = payLineText(label.split(' · ')[0] ?? label, undefined, say);
  const what = isOvertime(line) && quantity ? `OT ${spanText(quantity)}` : name;
  return what + (reason.trim() ? `: ${say(reason.trim())}` : '');
};

const STATUS_REMARKS: Readonly<Record<string, string>> = {
  absent: 'Absent',
  unpaid_leave: 'Unpaid Leave',
  paid_leave: 'Paid Leave',
};

function daysOf({ record: { from, to }, payslip }: Slip, say: Say): PaperDay[] {
  const lines = payslip.lines.filter((line) => isPrinted(line) && line.type !== 'base');
  const known = new Map(payslip.days.map((day) => [day.date, day]));
  const dayOf = (date: string, own: readonly PayLine[], day?: PayDay): PaperDay => {
    const sum = (fits: (line: PayLine) => boolean) =>
      sumOfMoney(own.filter(fits).map(({ amount }) => amount));
    const isTaken = ({ type }: PayLine) => type === 'deduction';
    const overtime = sum(isOvertime);
    const bonus = sum((line) => !isTaken(line) && !isOvertime(line));
    const deduction = sumOfMoney([day?.lost ?? 0, sum(isTaken)]);
    const base = day?.base ?? 0;
    const { lateMinutes = 0 } = day ?? {};
    const early = day ? earlyOf(day) : 0;
    const named = day && (isHalfDay(day) ? 'Half-day' : STATUS_REMARKS[day.status ?? '']);
    const remarks = [
      named && say(named),
      lateMinutes > 0 && say(fillText('{count} min late', { count: lateMinutes })),
      early > 0 && say(fillText('{count} min undertime', { count: early })),
      ...(date ? own.map((line) => remarkOf(line, say)) : []),
    ];
    return {
      date,
      timeIn: day?.timeIn ?? '',
      timeOut: day?.timeOut ?? '',
      hours: day?.hours ?? 0,
      base,
      overtime,
      bonus,
      deduction,
      net: sumOfMoney([base, overtime, bonus, -deduction]),
      remarks: remarks.filter(Boolean).join('; '),
      isFree: own.length === 0 && !(day && (day.status || day.base)),
      isAbsent: day !== undefined && isAbsence(day),
    };
  };
  const days = datesBetween(from, to).map((date) =>
    dayOf(
      date,
      lines.filter((line) => line.date === date),
      known.get(date),
    ),
  );
  const others = lines.filter(
    ({ date, place }) => place !== 'attendance' && !(date && date >= from && date <= to),
  );
  const rest = dayOf('', others);
  return rest.overtime + rest.bonus + rest.deduction > 0 ? [...days, rest] : days;
}

export const paperDate = ({ date }: PaperDay, say: Say) => ({
  day: date && say(shortDate(date)),
  weekday: date && weekdayIn(say, date),
});

const STATUSES = {
  draft: 'NOT PAID YET',
  validated: 'NOT PAID YET',
  ready: 'NOT PAID YET',
  approved: 'NOT PAID YET',
  locked: 'NOT PAID YET',
  paid: 'PAID',
  cancelled: 'VOIDED',
} as const;

const SCHEDULES = {
  daily: 'Every day',
  weekly: 'Every week',
  semi_monthly: 'Twice a month',
  monthly: 'Every month',
} as const;

const METHODS: Readonly<Record<string, string>> = {
  cash: 'Cash',
  gcash: 'GCash',
  maya: 'Maya',
  bank: 'Bank Transfer',
};

function countsOf(days: readonly PayDay[], say: Say): PayslipPaper['counts'] {
  const isAway = (day: PayDay) => day.status === 'paid_leave' || isAbsence(day);
  const came = days.filter((day) => !isAway(day) && (day.hours > 0 || (day.paid > 0 && day.base > 0)));
  const of = (wanted: PayDay['status']) => days.filter(({ status }) => status === wanted).length;
  const always = [
    ['Present', came.length],
    ['Late', days.filter(({ lateMinutes }) => lateMinutes > 0).length],
    ['Absent', of('absent')],
  ] as const;
  const sometimes = [
    ['Half-day', days.filter(isHalfDay).length],
    ['Paid Leave', of('paid_leave')],
    ['Unpaid Leave', of('unpaid_leave')],
  ] as const;
  return [...always, ...sometimes.filter(([, count]) => count > 0)].map(
    ([label, count]) => [say(label), count] as const,
  );
}

/**
 * Makes a payslip's paper. Lines that are left out of a pay are not on it: whoever adds up the lines finds what they got.
 */
export function payslipPaper(
  pay: Slip,
  employee: Employee | undefined,
  businessName: string,
  say: Say,
): PayslipPaper {
  const { record, payslip, status, revision, handedOut } = pay;
  const { salaryType = employee?.salaryType } = payStateOf(record).decisions;
  const { payments } = payStateOf(record);
  const statusName = status === 'paid' && revision > 0 ? 'REVISED' : STATUSES[status];
  const { days } = payslip;
  // A revision that came to less than they have hands out nothing.
  const handed = payments.filter(({ amount }) => amount > 0);
  const isOdd = handed.length > 1 || (handed.length === 1 && handedOut !== payslip.net);
  const paidAt = payments.at(-1)?.at;
  return {
    businessName: businessName.trim() || 'Korvel',
    employeeName: record.employeeName,
    whom: [employee?.employeeNumber, employee?.position].filter(Boolean).join(' · '),
    period: say(windowText({ startsAt: record.from, endsAt: record.to })),
    payDate: say(dayText(paidAt)),
    number: `PS-${record.to.replaceAll('-', '')}-${record.id.slice(0, 6).toUpperCase()}`,
    statusName,
    status: say(statusName),
    isPaid: status === 'paid',
    schedule: employee?.paySchedule ? say(SCHEDULES[employee.paySchedule]) : '—',
    ...linesOf(payslip.lines.filter(isPrinted), days, salaryType === 'hourly_rate', say),
    earnings: payslip.earnings,
    deductions: payslip.deductions,
    net: payslip.net,
    payments: isOdd
      ? handed.map(({ at, amount, method }) => ({
          label: say(fillText('Handed out on {date}', { date: dayText(at) })),
          detail: say(METHODS[method] ?? method),
          amount,
        }))
      : [],
    days: daysOf(pay, say),
    counts: countsOf(days, say),
    workdays: days.length,
  };
}
