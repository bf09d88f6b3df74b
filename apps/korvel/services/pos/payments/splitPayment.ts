import { needsReference, takesCode } from '@/apps/korvel/offline/pos/paymentMethods';
import type { DatedCheck, DraftPayment, PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { CENTAVO_TOLERANCE, roundMoney } from '@/platform/values/money';

/** One tender of a sale that is paid in several ways. */
export interface PaymentSelection extends DraftPayment {
  id: string;
}

export const allocatedOf = (rows: readonly PaymentSelection[]): number =>
  roundMoney(rows.reduce((sum, { amount }) => sum + amount, 0));

/** Answers how much the other rows leave to pay. */
export const remainingFor = (rows: readonly PaymentSelection[], due: number, row?: PaymentSelection) =>
  Math.max(0, roundMoney(due - allocatedOf(rows.filter((other) => other !== row))));

/**
 * Sets the amount of a row. With two ways to pay, the other one takes what is left: "300 in cash, the rest by
 * phone" is typed once.
 */
export function allocate(
  rows: readonly PaymentSelection[],
  due: number,
  row: PaymentSelection,
  amount: number,
): PaymentSelection[] {
  const rest = Math.max(0, roundMoney(due - amount));
  return rows.map((each) => {
    if (each === row) return { ...row, amount };
    return rows.length === 2 && !takesCode(each.method) ? { ...each, amount: rest } : each;
  });
}

let lastId = 0;

function newRow(method: PaymentMethodKey, amount: number, withCheck: boolean): PaymentSelection {
  lastId = Math.max(Date.now(), lastId + 1);
  const row: PaymentSelection = { id: `${method}-${lastId}`, method, amount };
  if (method !== 'check') return row;
  const check = { bank: '', date: philippineBusinessDate(), status: 'pending' } as const;
  return { ...row, referenceNumber: '', ...(withCheck && { check }) };
}

/** A press on a method: a row for it, or none any more. There may be several checks. */
export function togglePaymentRow(
  rows: readonly PaymentSelection[],
  method: PaymentMethodKey,
  due: number,
  withCheck = false,
): PaymentSelection[] {
  if (method === 'check') return [...rows, newRow(method, 0, withCheck)];
  const others = rows.filter((row) => row.method !== method);
  if (others.length === rows.length) return [...rows, newRow(method, remainingFor(rows, due), withCheck)];
  return others.length > 0 ? others : [...rows];
}

/** The payment as the cashier had entered it before they split it. */
interface SplitFrom {
  method: PaymentMethodKey;
  reference: string;
  check: Pick<DatedCheck, 'bank' | 'date' | 'notes'>;
}

/** The next way to pay that the branch takes. Who owes, or has a code, is asked for by its own press. */
const wayBeside = (method: PaymentMethodKey, enabled: readonly PaymentMethodKey[]) =>
  enabled.find((each) => each !== method && each !== 'utang' && !takesCode(each));

export function startSplit(
  { method, reference, check }: SplitFrom,
  due: number,
  enabled: readonly PaymentMethodKey[],
  withCheck = false,
): PaymentSelection[] {
  const row = newRow(method, due, withCheck);
  const entered = {
    ...row,
    ...(reference.trim() && { referenceNumber: reference }),
    ...(row.check && { check: { ...row.check, ...check } }),
  };
  const beside = wayBeside(method, enabled);
  return beside ? [entered, newRow(beside, 0, withCheck)] : [entered];
}

/** A code that does not reach, and cash for the rest, where the branch takes it. */
export const splitWithCode = (
  method: PaymentMethodKey,
  referenceNumber: string,
  worth: number,
  due: number,
  enabled: readonly PaymentMethodKey[],
): PaymentSelection[] => [
  { ...newRow(method, worth, false), referenceNumber },
  newRow(wayBeside(method, enabled) ?? 'cash', roundMoney(due - worth), false),
];

/** Splits a payment into the cash that somebody has with them, and utang for what they are short of. */
export const splitWithUtang = (cash: number, due: number): PaymentSelection[] => [
  newRow('cash', cash, false),
  newRow('utang', roundMoney(due - cash), false),
];

export type SplitState = 'needs_reference' | 'not_allocated' | 'complete';

export function splitStateOf(rows: readonly PaymentSelection[], due: number): SplitState {
  if (rows.some(({ method, referenceNumber }) => needsReference(method) && !referenceNumber?.trim())) {
    return 'needs_reference';
  }
  const allocated = rows.reduce((sum, { amount }) => sum + amount, 0);
  return Math.abs(allocated - due) > CENTAVO_TOLERANCE ? 'not_allocated' : 'complete';
}

/** The rows as the settlement takes them: whole centavos that make up the amount due, and no row that pays nothing. */
export function paymentsOfSplit(rows: readonly PaymentSelection[], due: number): DraftPayment[] {
  const paying = rows
    .filter(({ amount }) => amount > 0)
    .map((row) => ({ ...row, amount: roundMoney(row.amount) }));
  // 60.00 and 39.995 pay ₱100.00: the last row takes what rounding left.
  const last = paying.at(-1);
  return paying.map((row) => {
    const { id: _, ...payment } = row;
    const referenceNumber = row.referenceNumber?.trim() || undefined;
    return {
      ...payment,
      referenceNumber,
      amount: row === last ? remainingFor(paying, due, row) : row.amount,
    };
  });
}
