import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import type { DrawerDeduction, Remittance, RemittanceVarianceItem } from './types';

const NOT_EFFECTIVE = new Set<Remittance['status']>([
  'draft',
  'rejected',
  'needs_correction',
  'voided_duplicate',
]);

/** Answers whether a hand-over covers its receipts: cash that was refused is still to be handed over. */
export const isEffectiveRemittanceRecord = ({
  status,
  duplicateOfId,
  reviewDecision,
}: Pick<Remittance, 'status' | 'duplicateOfId' | 'reviewDecision'>): boolean =>
  !NOT_EFFECTIVE.has(status) && !duplicateOfId && reviewDecision !== 'disapprove_no_remittance';

const cashAmong = (tenders: ReadonlyArray<{ method: string; amount: number }>): number =>
  roundMoney(
    tenders.reduce((sum, { method, amount }) => (method === 'cash' ? sum + Number(amount) : sum), 0),
  );

/**
 * The cash that was taken for a sale. The refunds of a sale say how it was paid back: a GCash sale may be
 * refunded in cash.
 */
export const cashOfSale = ({
  transactionKind,
  status,
  payments,
}: Pick<SaleTransaction, 'transactionKind' | 'status' | 'payments'>): number =>
  transactionKind === 'reward_claim' || status === 'voided' ? 0 : cashAmong(payments);

export const cashOfRefund = ({ tenderAllocations }: Pick<TransactionRefund, 'tenderAllocations'>): number =>
  cashAmong(tenderAllocations);

export const deductionAffectsCashDrawer = ({
  paymentMethod,
  affectsCashDrawer,
}: Pick<DrawerDeduction, 'paymentMethod' | 'affectsCashDrawer'>): boolean =>
  paymentMethod === 'cash' && affectsCashDrawer !== false;

export interface DrawerDeductionSplit {
  manualCashOut: number;
  expenses: number;
  bills: number;
  other: number;
  total: number;
}

const PART_OF: Partial<Record<DrawerDeduction['sourceType'], keyof DrawerDeductionSplit>> = {
  expense: 'expenses',
  bill: 'bills',
  other: 'manualCashOut',
};

export function splitCashDrawerDeductions(deductions: readonly DrawerDeduction[]): DrawerDeductionSplit {
  const split: DrawerDeductionSplit = { manualCashOut: 0, expenses: 0, bills: 0, other: 0, total: 0 };
  for (const deduction of deductions.filter(deductionAffectsCashDrawer)) {
    const amount = roundMoney(deduction.amount);
    const part = PART_OF[deduction.sourceType] ?? 'other';
    split[part] = roundMoney(split[part] + amount);
    split.total = roundMoney(split.total + amount);
  }
  return split;
}

const centavos = (pesos: number) => Math.round(pesos * 100);

/** How much of a difference nobody has explained yet; below zero when more was explained than there is. */
export const unexplainedOf = (difference: number, items: ReadonlyArray<{ amount: number }>): number =>
  (Math.abs(centavos(difference)) - items.reduce((sum, { amount }) => sum + Math.abs(centavos(amount)), 0)) /
  100;

/**
 * The explanations that hold for a difference. Cash that is missing was spent, lent or owed; too much of it
 * was none of that, and whoever has paid their utang would owe it twice.
 */
export const explanationsOf = <I extends Pick<RemittanceVarianceItem, 'type'>>(
  difference: number,
  items: readonly I[],
): I[] =>
  centavos(difference) === 0
    ? []
    : items.filter(({ type }) =>
        difference > 0
          ? type === 'payment_method_correction' || type === 'unresolved_overage'
          : type !== 'unresolved_overage',
      );

/**
 * Tells the cashier what is still to be explained of a cash difference before the hand-over; undefined when
 * nothing is.
 */
export function missingExplanation(
  difference: number,
  reason: string | undefined,
  items: ReadonlyArray<{ amount: number; title: string }>,
): string | undefined {
  if (centavos(difference) === 0) return undefined;
  if (!reason?.trim()) return 'Explain the cash difference before submitting.';
  if (unexplainedOf(difference, items) !== 0) {
    return 'Allocate the full difference, including any unresolved shortage or overage.';
  }
  return items.some(({ amount, title }) => !(amount > 0) || !title.trim())
    ? 'Every tagged difference amount needs a category, amount, and title.'
    : undefined;
}

/** Small shops close at ten and open at five. */
const A_NIGHT_MS = 6 * 60 * 60 * 1000;

/** When selling began again after the shop was closed; undefined where it never was. The times are in order. */
export const lastOpening = (times: readonly number[]): number | undefined =>
  times.findLast((time, index) => time - (times[index - 1] ?? time) > A_NIGHT_MS);

/** What the trail says of a hand-over beside its money. */
export const aboutRemittance = ({ expectedCash, difference }: { expectedCash: number; difference: number }) =>
  joined(
    fillText('Expected {amount}', { amount: formatPeso(expectedCash) }),
    centavos(difference) !== 0 &&
      fillText(difference < 0 ? 'Short by {amount}' : 'Over by {amount}', {
        amount: formatPeso(Math.abs(difference)),
      }),
  );
