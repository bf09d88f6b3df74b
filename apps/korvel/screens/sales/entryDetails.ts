import { transactionTechnicianNames } from '@/apps/korvel/offline/sales/searchText';
import type { TransactionLedgerEntry } from '@/apps/korvel/services/sales/rules/transactionLedger';

const paidFor = (balance = 0) => (balance > 0 ? 'Partial payment' : 'Remaining balance settlement');

function paymentOf(entry: TransactionLedgerEntry): string {
  if (entry.advanceOrderNumber) {
    return entry.advanceOrderPaymentKind === 'deposit' ? 'Deposit' : paidFor(entry.advanceOrderBalanceDue);
  }
  if (entry.cateringBookingNumber) {
    const { cateringPaymentKind: kind } = entry;
    return kind === 'deposit' || kind === 'reservation_fee' ? 'DP' : paidFor(entry.cateringBalanceDue);
  }
  return entry.operationalOrderNumber ? 'Order payment' : 'Sale';
}

function goodsOf({ items }: TransactionLedgerEntry): string {
  const [first, ...others] = items;
  return first ? `${first.name}${others.length > 0 ? ` +${others.length}` : ''}` : '';
}

/** Whose it was, and what tells it from the others. `say` translates what is not a name. */
export function entryDetails(entry: TransactionLedgerEntry, say: (english: string) => string): string {
  const customer = entry.customerName || say('Walk-in Customer');
  const technicians = transactionTechnicianNames(entry);
  const details = (): Array<string | undefined> => {
    if (entry.transactionKind === 'advance_order' || entry.transactionKind === 'catering') {
      return [customer, say(paymentOf(entry))];
    }
    if (entry.transactionKind === 'staff_voucher') {
      const isCharge = entry.staffVoucherKind === 'staff_charge';
      return [entry.staffEmployeeName ?? customer, say(isCharge ? 'Staff payable' : 'Employer allowance')];
    }
    if (entry.transactionKind === 'reward_claim') {
      const { rewardName = say('Reward'), processedByName = say('Cashier') } = entry.rewardClaim ?? {};
      return [customer, rewardName, processedByName];
    }
    if (entry.status === 'voided' && entry.voidReason) return [customer, say(entry.voidReason)];
    const by = technicians.length > 0 ? `Tech: ${technicians.join(', ')}` : goodsOf(entry);
    return [customer, by, entry.note];
  };
  return details().filter(Boolean).join(' · ');
}
