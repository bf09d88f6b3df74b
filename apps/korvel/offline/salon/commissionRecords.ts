import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { type BusinessRecord, declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { philippineBusinessDate } from '@/platform/values/businessDate';

export type CommissionMode = 'percentage' | 'fixed';

/** What a service earns whoever does it. With an employee it is theirs alone; without a service, the branch's usual one. */
export interface CommissionRate extends BusinessRecord {
  branchId: string;
  serviceId: string;
  employeeId: string;
  mode: CommissionMode;
  /** Percent of the price, or pesos for each service. */
  value: number;
}

/** What somebody earned by one service of a sale, or what was entered for them by hand. */
export interface SalonCommission extends BusinessRecord {
  branchId: string;
  /** Absent: entered by hand. */
  transactionId?: string;
  transactionNumber?: string;
  customerName?: string;
  serviceId: string;
  serviceName: string;
  servicePrice: number;
  quantity: number;
  employeeId: string;
  employeeName: string;
  assignmentRole: 'main' | 'assistant';
  commissionMode: CommissionMode;
  /** The percentage, or the pesos for each service. Absent: an amount of its own. */
  commissionRate?: number;
  calculatedAmount: number;
  earnedAt: string;
}

/** The service was given back, or a part of it. Whoever does that may not have heard yet of what it had earned. */
export interface CommissionReturn extends BusinessRecord {
  branchId: string;
  commissionId: string;
  employeeId: string;
  /** Of the whole: 1 for a voided sale. */
  share: number;
  at: string;
}

/** Commissions that were handed out by themselves, and not with a pay. */
export interface SalonCommissionRelease extends BusinessRecord {
  branchId: string;
  releaseNumber: string;
  employeeId: string;
  employeeName: string;
  /** How much of each commission; below zero: taken back, as its sale was given back since. */
  paid: Readonly<Record<string, number>>;
  periodFrom: string;
  periodTo: string;
  totalReleased: number;
  releasedAt: string;
  releasedBy: string;
}

const domains = ['payroll'];
const ofEditors = {
  ...readers.salon,
  change: ['payroll.edit', 'payroll.manage'],
  remove: [],
  shares: 'payroll',
} as const;

export const commissionRates = declareRecords<CommissionRate>({
  name: 'salon_commission_rates',
  columns: { service: ({ serviceId }) => serviceId, employee: ({ employeeId }) => employeeId },
  indexes: ['branch_id, service, employee'],
  domains,
  access: { ...ofEditors, add: ['payroll.edit', 'payroll.manage'] },
  cloud: wholeRecord({ table: 'korvel_salon_commission_rates', order: 24 }),
});

export const salonCommissions = declareRecords<SalonCommission>({
  name: 'salon_commissions',
  columns: {
    employee: ({ employeeId }) => employeeId,
    day: ({ earnedAt }) => philippineBusinessDate(earnedAt),
    amount: ({ calculatedAmount }) => calculatedAmount,
    quantity: ({ quantity }) => quantity,
  },
  indexes: ['employee, day, id, amount, quantity'],
  domains,
  access: { ...ofEditors, add: ['pos.use', 'payroll.edit', 'payroll.manage'] },
  cloud: wholeRecord({ table: 'korvel_salon_commissions', order: 25 }),
});

export const commissionReturns = declareRecords<CommissionReturn>({
  name: 'salon_commission_returns',
  columns: {
    employee: ({ employeeId }) => employeeId,
    commission: ({ commissionId }) => commissionId,
    share: ({ share }) => share,
  },
  indexes: ['employee, commission, share'],
  domains,
  isWritten: 'once',
  access: { ...ofEditors, add: ['pos.use', 'payroll.edit', 'payroll.manage'], change: [] },
  cloud: wholeRecord({ table: 'korvel_salon_commission_returns', order: 26 }),
});

export const commissionReleases = declareRecords<SalonCommissionRelease>({
  name: 'salon_commission_releases',
  columns: { employee: ({ employeeId }) => employeeId, at: ({ releasedAt }) => releasedAt },
  indexes: ['employee', 'branch_id, at'],
  adds: ({ releasedAt: on, totalReleased: amount }) => [{ on, part: 'wages', amount }],
  domains: ['payroll', 'reports'],
  isWritten: 'once',
  access: {
    ...readers.wages,
    add: ['payroll.approve', 'payroll.manage'],
    change: [],
    remove: [],
    shares: 'payroll',
  },
  cloud: wholeRecord({ table: 'korvel_salon_commission_releases', order: 26 }),
});

/** A commission without what was given back, and without what was handed out by itself. What pays have handed out is in it. */
const RESTS = (employees: string) => `
  SELECT earned.id, earned.employee, earned.day, earned.quantity,
    round(earned.amount * (1 - min(1, coalesce(back.share, 0))), 2) - coalesce(given.amount, 0) AS rest,
    coalesce(back.share, 0) > 0 AS isReturned
  FROM ${salonCommissions.name} earned
  LEFT JOIN (
    SELECT commission, total(share) AS share FROM ${commissionReturns.name}
    WHERE business_id = ?1 AND employee IN (${employees}) GROUP BY commission
  ) back ON back.commission = earned.id
  LEFT JOIN (
    SELECT part.key AS commission, total(part.value) AS amount
    FROM ${commissionReleases.name} released, json_each(released.value, '$.paid') part
    WHERE released.business_id = ?1 AND released.employee IN (${employees}) GROUP BY part.key
  ) given ON given.commission = earned.id
  WHERE earned.business_id = ?1 AND earned.employee IN (${employees})`;

const numbered = (values: readonly unknown[]) => values.map((_, index) => `?${index + 2}`).join();

export interface CommissionDay {
  employee: string;
  day: string;
  services: number;
  amount: number;
}

/** What each day's services have earned these employees and was not handed out by itself. */
export const commissionDays = (
  businessId: string,
  employeeIds: readonly string[],
  together?: Together,
): Promise<CommissionDay[]> =>
  readRows(
    `SELECT employee, day, total(CASE WHEN rest > 0 THEN quantity END) AS services, round(total(rest), 2) AS amount
     FROM (${RESTS(numbered(employeeIds))}) GROUP BY employee, day ORDER BY day`,
    [businessId, ...employeeIds],
    together,
  );

export interface CommissionRest {
  id: string;
  day: string;
  rest: number;
  isReturned: 0 | 1;
}

/** The same for each commission of some days, as they were earned. */
export const commissionRests = (
  businessId: string,
  employeeId: string,
  since: string,
  together?: Together,
): Promise<CommissionRest[]> =>
  readRows(
    `SELECT id, day, rest, isReturned FROM (${RESTS('?2')} AND earned.day >= ?3) ORDER BY day, id`,
    [businessId, employeeId, since],
    together,
  );
