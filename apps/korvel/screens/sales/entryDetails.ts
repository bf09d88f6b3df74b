import { transactionTechnicianNames } from '@/apps/korvel/offline/sales/searchText';
import type { TransactionLedgerEntry } from '@/apps/korvel/services/sales/rules/transactionLedger';

const paidFor = (balance = 0) => (balance > 0 ? 'Partial payment' : 'Remaining balance settlement');

function paymentOf(entry: TransactionLedgerEntry): string {
  if (entry.advanceOrderNumber) {
    return entry.advanceOrderPaymentKind === 'deposit' ? 'Deposit' : paidFor(entry.advanceOrderBalanceDue);
  }
  const { cateringPaymentKind: kind } = entry;
  return kind === 'deposit' || kind === 'reservation_fee' ? 'DP' : paidFor(entry.cateringBalanceDue);
}

/** Whose it was, and what tells it from the others. `say` translates what is not a name. */
export function entryDetails(entry: TransactionLedgerEntry, say: (english: string) => string): string {
  const { customerName, transactionKind, note, voidReason } = entry;
  const technicians = transactionTechnicianNames(entry);
  const details = (): Array<string | undefined> => {
    if (transactionKind === 'advance_order' || transactionKind === 'catering') {
      return [customerName, say(paymentOf(entry))];
    }
    if (transactionKind === 'staff_voucher') {
      const isCharge = entry.staffVoucherKind === 'staff_charge';
      return [
        entry.staffEmployeeName ?? customerName,
        say(isCharge ? 'Staff payable' : 'Employer allowance'),
      ];
    }
    if (transactionKind === 'reward_claim') {
      const { rewardName = say('Reward'), processedByName = say('Cashier') } = entry.rewardClaim ?? {};
      return [customerName, rewardName, processedByName];
    }
    if (entry.ledgerEntryKind === 'refund') return [customerName, entry.refundReason];
    if (entry.status === 'voided' && voidReason) return [customerName, say(voidReason)];
    return [customerName, technicians.join(', '), note];
  };
  return details().filter(Boolean).join(' · ');
}
