import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { roundMoney } from '@/platform/money';
import type { DrawerDeduction, Remittance } from './records';

const NOT_EFFECTIVE = new Set<Remittance['status']>([
  'draft',
  'rejected',
  'needs_correction',
  'voided_duplicate',
]);

/** Only such a hand-over covers receipts: cash that was refused is still to be handed over. */
export const isEffectiveRemittanceRecord = ({
  status,
  duplicateOfId,
  reviewDecision,
}: Pick<Remittance, 'status' | 'duplicateOfId' | 'reviewDecision'>): boolean =>
  !NOT_EFFECTIVE.has(status) && !duplicateOfId && reviewDecision !== 'disapprove_no_remittance';

/** What a sale has left in the drawer. Refunds are paid in cash first. */
export function cashAmountForRemittance(
  sale: Pick<SaleTransaction, 'transactionKind' | 'status' | 'payments' | 'refundedTotal'>,
): number {
  if (sale.transactionKind === 'reward_claim' || sale.status === 'voided') return 0;
  const paid = sale.payments.reduce(
    (sum, { method, amount }) => (method === 'cash' ? sum + Number(amount) : sum),
    0,
  );
  const isRefunded = sale.status === 'refunded' || sale.status === 'partially_refunded';
  return roundMoney(Math.max(0, paid - (isRefunded ? (sale.refundedTotal ?? 0) : 0)));
}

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
