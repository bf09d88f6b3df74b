import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoneyHalfUp } from '@/platform/values/money';

export const roundAccounting = (value: number | string): number => roundMoneyHalfUp(Number(value));

export type AgingBucket = 'current' | '1_30' | '31_60' | '61_90' | 'over_90';

/** The first day of each bucket. */
export const AGING_FROM: ReadonlyArray<readonly [days: number, bucket: AgingBucket]> = [
  [91, 'over_90'],
  [61, '61_90'],
  [31, '31_60'],
  [1, '1_30'],
];

const DAY_MS = 24 * 60 * 60 * 1000;

export interface Aging {
  daysOverdue: number;
  bucket: AgingBucket;
}

/**
 * Answers how old a debt is by the business day. That is never written down: what is stored grows old by
 * itself.
 */
export function getPlenboAging(dueDate: string | undefined, on = philippineBusinessDate()): Aging {
  const days = dueDate ? Math.floor((Date.parse(on) - Date.parse(dueDate.slice(0, 10))) / DAY_MS) : 0;
  const daysOverdue = Math.max(0, days);
  return { daysOverdue, bucket: AGING_FROM.find(([from]) => daysOverdue >= from)?.[1] ?? 'current' };
}

export type ReceivableStatus = 'unpaid' | 'partially_paid' | 'overdue' | 'paid' | 'cancelled';

const isBlank = (text: string | undefined) => !text?.trim();

export function assertPlenboPayment({
  amount,
  remainingBalance,
  method,
  otherMethodNotes,
}: {
  amount: number;
  remainingBalance: number;
  method?: string;
  otherMethodNotes?: string;
}): void {
  if (!Number.isFinite(amount) || amount <= 0) {
    throw new UserActionError('Payment amount must be greater than zero.');
  }
  if (roundAccounting(remainingBalance) < roundAccounting(amount)) {
    throw new UserActionError('Payment cannot exceed the remaining balance.');
  }
  if (method === 'other' && isBlank(otherMethodNotes)) {
    throw new UserActionError('Describe the other payment method.');
  }
}

export function assertPlenboLedgerMutation({
  type,
  amount,
  remainingBalance,
  notes,
}: {
  type: 'credit' | 'adjustment';
  amount: number;
  remainingBalance: number;
  notes?: string;
}): void {
  if (!Number.isFinite(amount) || amount === 0) throw new UserActionError('Enter a non-zero amount.');
  if (isBlank(notes)) throw new UserActionError('Enter a reason or note for this ledger change.');
  if (type !== 'credit') return;
  if (amount < 0) throw new UserActionError('Enter credits as a positive amount.');
  if (amount > remainingBalance) throw new UserActionError('Credit cannot exceed the remaining balance.');
}
