import type { DatedCheck, DatedCheckStatus, DraftPayment } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { philippineBusinessDate } from '@/platform/businessDate';
import { roundMoney } from '@/platform/money';

const NEXT: Readonly<Record<DatedCheckStatus, readonly DatedCheckStatus[]>> = {
  pending: ['deposited', 'cleared', 'bounced', 'cancelled'],
  deposited: ['cleared', 'bounced', 'cancelled'],
  cleared: ['bounced'],
  bounced: [],
  cancelled: [],
};

function isCalendarDate(date: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) return false;
  const midnight = new Date(`${date}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(date);
}

export function validateDatedCheck({ bank, date }: Pick<DatedCheck, 'bank' | 'date'>): void {
  if (!bank.trim()) throw new Error('Enter the check bank.');
  if (!isCalendarDate(date)) throw new Error('Enter a valid check date.');
}

/** The check after a change of its state: the same one when the state is not new. */
export function transitionDatedCheck(
  check: DatedCheck,
  status: DatedCheckStatus,
  userId: string,
  at: string,
): DatedCheck {
  validateDatedCheck(check);
  if (status === check.status) return check;
  if (!NEXT[check.status]?.includes(status)) {
    throw new Error('This check status transition is not allowed. Record a replacement payment instead.');
  }
  if (status === 'cleared' && philippineBusinessDate(at) < check.date) {
    throw new Error('A postdated check cannot clear before its check date.');
  }
  const { clearedAt: _before, ...rest } = check;
  return {
    ...rest,
    status,
    ...(status === 'cleared' && { clearedAt: at }),
    history: [...(check.history ?? []), { status, previousStatus: check.status, at, userId }],
  };
}

type Collectable = Pick<DraftPayment, 'method' | 'amount' | 'check'> & { status?: string };

/** What the business really has of a tender: utang never counts, a check once it has cleared. */
export function collectedPaymentAmount({ method, amount, status, check }: Collectable): number {
  if (method === 'utang') return 0;
  if (check) return check.status === 'cleared' ? amount : 0;
  return status === undefined || status === 'confirmed' ? amount : 0;
}

export interface ReceivableSummary {
  total: number;
  collected: number;
  pendingChecks: number;
  failedChecks: number;
  balance: number;
}

/** What a sale, or the order that it pays into, has brought in and what is still owed. */
export function roofingReceivableSummary(
  sale: Pick<SaleTransaction, 'total' | 'advanceOrderTotal' | 'advanceOrderBalanceDue'> & {
    payments: readonly Collectable[];
  },
): ReceivableSummary {
  const sumOf = (amount: (payment: Collectable) => number) =>
    roundMoney(sale.payments.reduce((sum, payment) => sum + amount(payment), 0));
  const inChecks = (...states: DatedCheckStatus[]) =>
    sumOf(({ amount, check }) => (check && states.includes(check.status) ? amount : 0));
  const total = roundMoney(sale.advanceOrderTotal ?? sale.total);
  const collected = sumOf(collectedPaymentAmount);
  const balanceOfOrder = sale.advanceOrderBalanceDue;
  const balance = roundMoney(Math.max(0, balanceOfOrder ?? total - collected));
  return {
    total,
    // Deposits of earlier sales count too.
    collected: balanceOfOrder === undefined ? collected : Math.max(collected, roundMoney(total - balance)),
    pendingChecks: inChecks('pending', 'deposited'),
    failedChecks: inChecks('bounced', 'cancelled'),
    balance,
  };
}
