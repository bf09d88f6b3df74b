import { transactionTechnicianNames } from '@/apps/korvel/offline/sales/searchText';
import { paymentEventOf } from '@/apps/korvel/services/orders/rows/orderRow';
import type { TransactionLedgerEntry } from '@/apps/korvel/services/sales/rules/transactionLedger';

/** Whose it was, and what tells it from the others. `say` translates what is not a name. */
export function entryDetails(entry: TransactionLedgerEntry, say: (english: string) => string): string {
  const { customerName, transactionKind, note, voidReason } = entry;
  const technicians = transactionTechnicianNames(entry);
  const details = (): Array<string | undefined> => {
    if (transactionKind === 'advance_order' || transactionKind === 'catering') {
      return [customerName, say(paymentEventOf(entry) ?? '')];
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
