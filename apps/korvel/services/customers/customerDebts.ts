import { customers } from '@/apps/korvel/offline/customers/customerBook';
import type { DebtPart } from '@/apps/korvel/offline/customers/debtPart';
import type { NoticeFigure } from '@/apps/korvel/offline/notifications/notice';
import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import type { RecordScope } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { seenHere } from '@/apps/korvel/services/session/rights/requireRight';
import type { SqlValue } from '@/platform/storage/sqlite';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { SOON_DAYS } from './creditRules';
import { debtParts } from './debtParts';

// "What does she owe me?" is answered here, and nowhere else.

/** What a customer owes in one of the ways. */
export interface Debt {
  part: DebtPart;
  amount: number;
  /** The first day on which something of it was or is due. */
  dueDate?: string;
}

export interface Owed {
  total: number;
  dueDate?: string;
  /** What the total is made of, the largest first. */
  debts: readonly Debt[];
}

export const OWES_NOTHING: Owed = { total: 0, debts: [] };

/** Says what a sum is made of: "Utang ₱310.00 · Laundry ₱240.00". One part is named alone. */
export function madeOf(debts: readonly Debt[], say: (english: string) => string): string {
  const name = ({ part }: Debt) => say(part.label);
  if (debts.length < 2) return debts.map(name).join('');
  return debts.map((debt) => `${name(debt)} ${formatPeso(debt.amount)}`).join(' · ');
}

/** Debts that are due within these days; without any, all of them. */
export interface DueDays {
  dueFrom?: string;
  dueUntil?: string;
}

export interface Asked extends DueDays {
  customerIds?: readonly string[];
}

type QueriedPart = Pick<DebtPart, 'debts'>;

/** The number of the first parameter behind those of `debtsIn`. */
export const NEXT = 7;

/** All debts of some parts as one table, with the place of each part in `debtParts`. */
export function debtsIn(
  parts: readonly QueriedPart[],
  { businessId, branchId }: RecordScope,
  { customerIds, dueFrom, dueUntil }: Asked,
): { table: string; params: SqlValue[] } {
  const of = (table: string, customer: string) =>
    [
      `${table}.business_id = ?1`,
      branchId === undefined ? [] : `${table}.branch_id = ?2`,
      customerIds ? `${table}.${customer} IN (SELECT value FROM json_each(?4))` : [],
    ]
      .flat()
      .join(' AND ');
  const places: readonly QueriedPart[] = debtParts;
  const selects = parts.map(
    (part) =>
      `SELECT ${places.indexOf(part)} AS part, customer, amount, due FROM (${part.debts(of, customerIds !== undefined)})`,
  );
  const none = 'SELECT 0 AS part, NULL AS customer, 0 AS amount, NULL AS due WHERE false';
  const days = [
    dueFrom ? "coalesce(due, '9999') >= ?5" : 'true',
    dueUntil ? 'due <= ?6' : 'true',
    'customer IS NOT NULL',
  ];
  return {
    table: `(SELECT * FROM (${selects.join(' UNION ALL ') || none}) WHERE ${days.join(' AND ')})`,
    params: [
      businessId,
      branchId ?? null,
      philippineBusinessDate(),
      customerIds ? JSON.stringify(customerIds) : null,
      dueFrom ?? null,
      dueUntil ?? null,
    ],
  };
}

async function readOwed(
  parts: readonly DebtPart[],
  scope: RecordScope,
  asked: Asked,
  together?: Together,
): Promise<ReadonlyMap<string, Owed>> {
  const { table, params } = debtsIn(parts, scope, asked);
  const rows = await readRows<{ customer: string; part: number; amount: number; due: string | null }>(
    `SELECT customer, part, sum(amount) AS amount, min(due) AS due FROM ${table}
     GROUP BY customer, part ORDER BY amount DESC LIMIT ?${NEXT}`,
    [...params, -1],
    together,
  );
  const owed = new Map<string, Owed>();
  for (const { customer, part: place, amount, due } of rows) {
    const part = debtParts[place];
    if (!part) continue;
    const { total, dueDate, debts } = owed.get(customer) ?? OWES_NOTHING;
    const first = [dueDate, due ?? undefined].filter((day) => day !== undefined).sort()[0];
    owed.set(customer, {
      total: Math.round(total * 100 + amount) / 100,
      dueDate: first,
      debts: [...debts, { part, amount: amount / 100, dueDate: due ?? undefined }],
    });
  }
  return owed;
}

/** The parts that the user may see: absent `parts` of a question are these. */
export const partsSeenHere = (): Promise<DebtPart[]> => seenHere(debtParts);

/**
 * Answers what each of these customers owes the branch, as far as the user may see it. Who owes nothing is not among them.
 */
export const owedBy = async (
  { businessId, branchId }: BranchScope,
  customerIds: readonly string[],
  days: DueDays = {},
  parts?: readonly DebtPart[],
): Promise<ReadonlyMap<string, Owed>> =>
  readOwed(parts ?? (await partsSeenHere()), { businessId, branchId }, { ...days, customerIds });

/**
 * For reminders of one debt: what else the customer owes that the reader's rights show, and what it comes to. Nothing for whoever owes
 * in one way alone.
 */
export async function sumsBeside(
  { businessId, branchId }: BranchScope,
  customerIds: readonly string[],
  rights: readonly string[] = [],
): Promise<(customerId: string) => NoticeFigure[] | undefined> {
  const seen = debtParts.filter((part) => part.for.some((right) => rights.includes(right)));
  const owed = await readOwed(seen, { businessId, branchId }, { customerIds });
  return (customerId) => {
    const { total, debts } = owed.get(customerId) ?? OWES_NOTHING;
    if (debts.length < 2) return undefined;
    const parts = debts.map(({ part, amount }) => ({ label: part.label, value: formatPeso(amount) }));
    return [{ label: 'Owes', value: formatPeso(total), isBad: true }, ...parts];
  };
}

/** What somebody owes in any branch, whoever asks: they are neither deleted nor put away before that is settled. */
export const owedAnywhere = async (
  { businessId }: RecordScope,
  customerId: string,
  together?: Together,
): Promise<Owed> =>
  (await readOwed(debtParts, { businessId }, { customerIds: [customerId] }, together)).get(customerId) ??
  OWES_NOTHING;

export interface PartDebtor {
  customerId: string;
  customerName: string;
  amount: number;
  dueDate?: string;
}

/** Who owes something in one of the ways, for those who may see that one. */
export async function debtorsOfPart(
  { businessId, branchId }: BranchScope,
  part: DebtPart,
  days: DueDays,
): Promise<PartDebtor[]> {
  const owed = await readOwed([part], { businessId, branchId }, days);
  const people = await customers.getMany({ businessId }, [...owed.keys()]);
  return people.map(({ id, customerName }) => {
    const { total: amount, dueDate } = owed.get(id) ?? OWES_NOTHING;
    return { customerId: id, customerName, amount, dueDate };
  });
}

export interface OwedTotals {
  /** How many people owe something. */
  owing: number;
  /** Pesos, as the sums below. */
  owed: number;
  overdue: number;
  /** Due within a week. */
  soon: number;
}

export async function totalsOwed(
  { businessId, branchId }: BranchScope,
  parts?: readonly DebtPart[],
): Promise<OwedTotals> {
  const { table, params } = debtsIn(parts ?? (await partsSeenHere()), { businessId, branchId }, {});
  const [sums] = await readRows<OwedTotals>(
    `SELECT count(DISTINCT customer) AS owing, total(amount) / 100 AS owed,
       total(CASE WHEN due < ?3 THEN amount END) / 100 AS overdue,
       total(CASE WHEN due BETWEEN ?3 AND ?${NEXT} THEN amount END) / 100 AS soon
     FROM ${table}`,
    [...params, businessDateIn(SOON_DAYS)],
  );
  return sums ?? { owing: 0, owed: 0, overdue: 0, soon: 0 };
}
