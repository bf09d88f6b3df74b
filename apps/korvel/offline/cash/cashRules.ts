import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/records';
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

const cashAmong = (tenders: ReadonlyArray<{ method: string; amount: number }>): number =>
  roundMoney(
    tenders.reduce((sum, { method, amount }) => (method === 'cash' ? sum + Number(amount) : sum), 0),
  );

/** What was taken for a sale in cash. What was paid back of it, its refunds say: a GCash sale may be refunded in cash. */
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
