import { roundAccounting } from './receivableRules';

export interface SplitPart {
  amount: number;
  /** Somebody has typed it: it stays while it can. */
  manual: boolean;
}

const MOST_PARTS = 60;

const paymentMoney = (value: number | string | undefined): number => roundAccounting(value || 0);

/** Parts of like size; the first ones take the odd centavos. */
export function equalPaymentSplit(total: number, count: number): number[] {
  const parts = Math.min(MOST_PARTS, Math.max(1, Math.trunc(count) || 1));
  const centavos = Math.max(0, Math.round((total || 0) * 100));
  const share = Math.floor(centavos / parts);
  return Array.from({ length: parts }, (_, index) => (share + (index < centavos % parts ? 1 : 0)) / 100);
}

const sumOf = (parts: readonly SplitPart[]) => parts.reduce((sum, { amount }) => sum + amount, 0);

/**
 * Splits a payment anew after one part was typed: the others make room, those that were typed before last.
 * They add up to the target.
 */
export function reconcilePaymentSplit<Part extends SplitPart>(
  target: number,
  parts: readonly Part[],
  editedIndex: number,
  editedAmount: number,
): Part[] {
  const total = paymentMoney(Math.max(0, target));
  if (parts.length <= 1) return parts.map((part) => ({ ...part, amount: total, manual: true }));
  const next = parts.map((part, index) =>
    index === editedIndex
      ? { ...part, amount: paymentMoney(Math.min(total, Math.max(0, editedAmount))), manual: true }
      : { ...part, amount: paymentMoney(Math.max(0, part.amount)) },
  );
  const others = next.filter((_, index) => index !== editedIndex);
  const isOver =
    total < paymentMoney(Math.max(0, editedAmount) + sumOf(others.filter(({ manual }) => manual)));
  if (isOver || others.every(({ manual }) => manual)) for (const part of others) part.manual = false;
  const free = others.filter(({ manual }) => !manual);
  const rest = Math.max(0, paymentMoney(total - sumOf(next.filter((part) => !free.includes(part)))));
  const shares = equalPaymentSplit(rest, free.length);
  for (const [index, part] of free.entries()) part.amount = shares[index] ?? 0;
  return next;
}

/** So many months later; of the 31st, the last day of a shorter month. A text that is no day stays as it is. */
export function addPaymentMonths(date: string, months: number): string {
  const [year = Number.NaN, month = Number.NaN, day = Number.NaN] = date.slice(0, 10).split('-').map(Number);
  const first = new Date(Date.UTC(year, month - 1 + months, 1));
  if (Number.isNaN(first.getTime()) || Number.isNaN(day)) return date;
  const last = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate();
  first.setUTCDate(Math.min(day, last));
  return first.toISOString().slice(0, 10);
}
