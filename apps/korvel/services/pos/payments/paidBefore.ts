import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { moneyBackOf } from '@/apps/korvel/services/printing/saleReceipt';
import { roundMoney, writeAmount } from '@/platform/values/money';
import type { PaymentEntry } from './paymentEntry';

/** The money that customers gave for what is charged again: where it comes to less by now, they get the rest back. */
export const paidBefore = (voided: readonly SaleTransaction[]): number =>
  roundMoney(voided.reduce((sum, sale) => sum + moneyBackOf(sale), 0));

/** Answers what was paid in one way as it was entered: whatever was wrong of it is changed. */
export function enteredBefore(voided: readonly SaleTransaction[]): Partial<PaymentEntry> | undefined {
  const [first, ...others] = voided.flatMap(({ payments }) => payments);
  const isOneWay = others.every(
    ({ method, referenceNumber }) => method === first?.method && referenceNumber === first.referenceNumber,
  );
  // A wage and a check have more to them.
  if (!first || !isOneWay || first.method === 'others' || first.method === 'check') return undefined;
  const { method, referenceNumber: reference = '' } = first;
  return { method, reference, cash: method === 'cash' ? writeAmount(paidBefore(voided)) : undefined };
}
