import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { moneyBackOf } from '@/apps/korvel/services/printing/saleReceipt';
import { roundMoney, writeAmount } from '@/platform/values/money';
import type { PaymentEntry } from './paymentEntry';
import type { PaymentSelection } from './splitPayment';

/** The money that customers gave for what is charged again: where it comes to less by now, they get the rest back. */
export const paidBefore = (voided: readonly SaleTransaction[]): number =>
  roundMoney(voided.reduce((sum, sale) => sum + moneyBackOf(sale), 0));

/** The payment as it was entered: whatever was wrong of it is changed. */
export function enteredBefore(voided: readonly SaleTransaction[]): Partial<PaymentEntry> | undefined {
  const rows: PaymentSelection[] = [];
  for (const { method, amount, referenceNumber } of voided.flatMap(({ payments }) => payments)) {
    // A wage and a check have more to them.
    if (method === 'others' || method === 'check') return undefined;
    const id = `${method}:${referenceNumber ?? ''}`;
    const same = rows.find((row) => row.id === id);
    if (same) same.amount = roundMoney(same.amount + amount);
    else rows.push({ id, method, amount, referenceNumber });
  }
  const [first, ...others] = rows;
  if (!first) return undefined;
  if (others.length > 0) return { rows };
  const { method, referenceNumber: reference = '' } = first;
  return { method, reference, cash: method === 'cash' ? writeAmount(paidBefore(voided)) : undefined };
}
