import { type AgingBucket, getPlenboAging, roundAccounting } from './receivableRules';

/** Something that changes what a customer owes. */
export interface PlenboStatementEntry {
  id: string;
  entryType: string;
  /** Charges add to the balance; payments and credits are below zero. */
  amount: number;
  /** The time; its first ten letters are the day. */
  effectiveAt: string;
  dueDate?: string;
}

export interface StatementTotals {
  openingBalance: number;
  newCharges: number;
  paymentsTotal: number;
  creditsTotal: number;
  adjustmentsTotal: number;
  closingBalance: number;
}

export interface ProjectedLine {
  debit: number;
  credit: number;
  /** The balance after this line. */
  balance: number;
  agingBucket: AgingBucket;
}

export interface PlenboStatementProjection<Entry> extends StatementTotals {
  lines: Array<Entry & ProjectedLine>;
}

export const statementAging = (dueDate: string | undefined, asOf: string): AgingBucket =>
  getPlenboAging(dueDate, asOf.slice(0, 10)).bucket;

const dayOf = ({ effectiveAt }: PlenboStatementEntry) => effectiveAt.slice(0, 10);

/** How a customer's balance went from one day to another, both included. */
export function projectStatement<Entry extends PlenboStatementEntry>(
  entries: readonly Entry[],
  periodStart: string,
  periodEnd: string,
): PlenboStatementProjection<Entry> {
  const sorted = [...entries].sort((a, b) => {
    if (a.effectiveAt !== b.effectiveAt) return a.effectiveAt < b.effectiveAt ? -1 : 1;
    return a.id < b.id ? -1 : 1;
  });
  const before = sorted.filter((entry) => dayOf(entry) < periodStart);
  const openingBalance = roundAccounting(before.reduce((sum, { amount }) => sum + amount, 0));
  const totals = { newCharges: 0, paymentsTotal: 0, creditsTotal: 0, adjustmentsTotal: 0 };
  let balance = openingBalance;
  const lines = sorted
    .filter((entry) => dayOf(entry) >= periodStart && dayOf(entry) <= periodEnd)
    .map((entry) => {
      const amount = roundAccounting(entry.amount);
      balance = roundAccounting(balance + amount);
      const [total, added] =
        {
          charge: ['newCharges', Math.max(0, amount)] as const,
          payment: ['paymentsTotal', -amount] as const,
          credit: ['creditsTotal', -amount] as const,
        }[entry.entryType] ?? (['adjustmentsTotal', amount] as const);
      totals[total] = roundAccounting(totals[total] + added);
      return {
        ...entry,
        debit: Math.max(0, amount),
        credit: Math.max(0, -amount),
        balance,
        agingBucket: statementAging(entry.dueDate, periodEnd),
      };
    });
  return { openingBalance, ...totals, closingBalance: balance, lines };
}

/** Whether a statement can be checked with a calculator. */
export const reconcileStatement = (totals: StatementTotals): boolean =>
  roundAccounting(
    totals.openingBalance +
      totals.newCharges -
      totals.paymentsTotal -
      totals.creditsTotal +
      totals.adjustmentsTotal,
  ) === roundAccounting(totals.closingBalance);
