import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { isSettled, moneyMovedAt, payStateOf, planOf, takenBy } from './payState';
import type { PayCharge, PayPeriod, PayRecord, PayRepayment } from './types';

const domains = ['payroll'];

export const payPeriods = declareRecords<PayPeriod>({
  name: 'pay_periods',
  columns: { ends: ({ endsAt }) => endsAt },
  indexes: ['branch_id, ends'],
  domains,
  isWritten: 'once',
  access: {
    ...readers.wages,
    add: ['payroll.create', 'payroll.approve', 'payroll.manage'],
    change: ['payroll.create', 'payroll.approve', 'payroll.manage'],
    remove: [],
    shares: 'payroll',
  },
  cloud: wholeRecord({ table: 'korvel_payroll_periods', order: 24 }),
});

const settledSlip = (record: PayRecord) => {
  const { status, payslip } = payStateOf(record);
  return isSettled(status) ? payslip : undefined;
};

/**
 * The state of a pay has columns of its own: figures and the next payday read no payslip of the years before.
 */
export const payRecords = declareRecords<PayRecord>({
  name: 'pay_records',
  columns: {
    employee: ({ employeeId }) => employeeId,
    period: ({ periodId }) => periodId,
    starts: ({ from }) => from,
    ends: ({ to }) => to,
    /** 'open' while it follows hours and charges. */
    status: (record) => {
      const { status } = payStateOf(record);
      return isSettled(status) || status === 'cancelled' ? status : 'open';
    },
    revision: (record) => payStateOf(record).revision,
    net: (record) => settledSlip(record)?.net,
    at: (record) => payStateOf(record).at,
    money_at: moneyMovedAt,
    taken: (record) => {
      const payslip = settledSlip(record);
      return payslip && JSON.stringify(takenBy(payslip));
    },
    plan(record) {
      const payslip = settledSlip(record);
      return payslip && JSON.stringify(planOf(payslip));
    },
  },
  // The first holds all that the next pay has to know of those that stand, the third who was paid for some days.
  indexes: [
    'employee, status, ends, starts, id, taken, plan',
    'status, branch_id, employee',
    'period, status, branch_id',
    'branch_id, status, at, net',
    'branch_id, at',
    'branch_id, money_at WHERE money_at IS NOT NULL',
  ],
  // Each time that money was handed out is added. People who may only see reports are told nothing of it: see
  // `payFigures`.
  adds: (record) => payStateOf(record).payments.map(({ at: on, amount }) => ({ on, part: 'wages', amount })),
  domains: ['payroll', 'reports'],
  access: {
    ...readers.wages,
    add: ['payroll.create', 'payroll.approve', 'payroll.manage'],
    change: ['payroll.create', 'payroll.edit', 'payroll.approve', 'payroll.manage'],
    remove: [],
    shares: 'payroll',
  },
  grows: {
    steps: {
      decided: ['payroll.create', 'payroll.edit', 'payroll.manage'],
      item: ['payroll.create', 'payroll.edit', 'payroll.manage'],
      validated: ['payroll.create', 'payroll.approve', 'payroll.manage'],
      revised: ['payroll.edit', 'payroll.approve', 'payroll.manage'],
      ready: ['payroll.approve', 'payroll.manage'],
      approved: ['payroll.approve', 'payroll.manage'],
      locked: ['payroll.approve', 'payroll.manage'],
      paid: ['payroll.approve', 'payroll.manage'],
      cancelled: ['payroll.approve', 'payroll.manage'],
    },
  },
  cloud: wholeRecord({ table: 'korvel_payroll_records', order: 25 }),
});

const ofEditors = {
  ...readers.wages,
  add: ['payroll.edit', 'payroll.manage'],
  change: ['payroll.edit', 'payroll.manage'],
  remove: [],
  shares: 'payroll',
} as const;

export const payCharges = declareRecords<PayCharge>({
  name: 'pay_charges',
  columns: {
    employee: ({ employeeId }) => employeeId,
    category: ({ category }) => category,
    remittance: ({ remittanceId }) => remittanceId,
    total: ({ total }) => total,
    created_at: ({ createdAt }) => createdAt,
    corrected_at: ({ corrected }) => corrected?.at,
  },
  // The first tells of years of staff meals which are still owed.
  indexes: [
    'employee, total, id',
    'branch_id, category',
    'branch_id, employee',
    'branch_id, created_at',
    'branch_id, updated_at',
    'branch_id, corrected_at WHERE corrected_at IS NOT NULL',
    'remittance',
  ],
  domains,
  access: ofEditors,
  cloud: wholeRecord({ table: 'korvel_payroll_charges', order: 24 }),
});

export const payRepayments = declareRecords<PayRepayment>({
  name: 'pay_repayments',
  columns: {
    employee: ({ employeeId }) => employeeId,
    charge: ({ chargeId }) => chargeId,
    created_at: ({ createdAt }) => createdAt,
  },
  indexes: ['employee', 'charge', 'branch_id, created_at'],
  domains,
  isWritten: 'once',
  access: ofEditors,
  cloud: { ...wholeRecord({ table: 'korvel_payroll_repayments', order: 25 }), after: ['pay_charges'] },
});
