import type { OrderType } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction, TransactionPayment } from '@/apps/korvel/offline/sales/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { getTaxName } from '@/apps/korvel/services/workspace/taxRules';
import { paymentMethodLabel } from './payments/paymentMethods';

export const ORDER_TYPE_LABELS: Readonly<Record<OrderType, string>> = {
  dine_in: 'Dine-in',
  take_out: 'Take Out',
  delivery: 'Delivery',
};

export const receiptNumberOf = ({ receiptNumber, transactionNumber, id }: SaleTransaction): string =>
  receiptNumber?.trim() || transactionNumber?.trim() || `TX-${id.replace(/[^a-z0-9]/gi, '').slice(-16)}`;

/** "Discount", or the card that it was given for: "Senior SC-11223". */
export const discountLabelOf = ({
  discountType,
  discountIdRef,
}: Pick<SaleTransaction, 'discountType' | 'discountIdRef'>): string => {
  const card = { senior: 'Senior', pwd: 'PWD', member: '', preset: '', manual: '' }[discountType ?? 'manual'];
  return card && discountIdRef ? `${card} ${discountIdRef}` : 'Discount';
};

/** What the customer or the kitchen calls the order. */
export const orderReferenceOf = (sale: SaleTransaction): string | undefined =>
  [
    sale.operationalOrderNumber,
    sale.advanceOrderNumber,
    sale.cateringBookingNumber,
    sale.transactionNumber,
  ].find((number) => number?.trim());

export const isPaidInCash = ({ payments }: SaleTransaction): boolean =>
  payments.some(({ method }) => method === 'cash');

export interface TenderText {
  key: string;
  /** "GCash", or "GCash 2" for the second of several. */
  label: string;
  amount: number;
  /** "Ref 123", "No. 000123". */
  reference: string;
}

export function tendersOf({ payments }: Pick<SaleTransaction, 'payments'>): TenderText[] {
  const place = ({ method }: TransactionPayment, index: number) => {
    const same = payments.filter((payment) => payment.method === method);
    return same.length > 1
      ? ` ${payments.slice(0, index + 1).filter((payment) => payment.method === method).length}`
      : '';
  };
  return payments.map((payment, index) => {
    const { method, amount, referenceNumber } = payment;
    return {
      key: `${payment.intentId}:${index}`,
      label: `${paymentMethodLabel(method)}${place(payment, index)}`,
      amount,
      reference: referenceNumber ? `${method === 'check' ? 'No.' : 'Ref'} ${referenceNumber}` : '',
    };
  });
}

/** The charge, where the business shows it on its receipts. */
export function shownServiceCharge(sale: SaleTransaction, profile: BusinessProfile | undefined) {
  const amount = sale.serviceChargeTotal ?? 0;
  if (amount <= 0 || profile?.serviceChargeShowOnReceipt === false) return undefined;
  const name = sale.serviceChargeName?.trim() || profile?.serviceChargeName?.trim() || 'Service Charge';
  return { name, amount };
}

/** Tax on top of the prices; inside them, the lines hold it already. */
export const addedTax = (sale: SaleTransaction, profile: BusinessProfile | undefined) =>
  sale.taxInclusive === false && sale.taxTotal > 0
    ? { name: profile ? getTaxName(profile) : 'Tax', amount: sale.taxTotal }
    : undefined;

export const rewardProcessorOf = ({ rewardClaim }: SaleTransaction): string =>
  rewardClaim?.processedByName || 'Cashier';

export interface ReceiptTextInput {
  sale: SaleTransaction;
  profile?: BusinessProfile;
  /** "Jan 5, 2025 02:30 PM" */
  time: string;
  /** Known while the customer is still there. */
  tendered?: number;
  change?: number;
  /** Kitchens and tables have types of orders. */
  isFoodService: boolean;
}

const RULE = '-'.repeat(32);
const peso = (amount: number) => `${amount < 0 ? '-' : ''}₱${Math.abs(amount).toFixed(2)}`;

/** The receipt for a chat or a text message, in letters of one width. */
export function receiptTextOf({ sale, profile, time, tendered, change, isFoodService }: ReceiptTextInput) {
  const charge = shownServiceCharge(sale, profile);
  const tax = addedTax(sale, profile);
  const lines: Array<string | false | undefined> = [
    profile?.businessName || 'Korvel',
    RULE,
    `Receipt No. ${receiptNumberOf(sale)}`,
    sale.operationalOrderNumber && `Order No. ${sale.operationalOrderNumber}`,
    time,
    isFoodService && sale.orderType && `Order Type: ${ORDER_TYPE_LABELS[sale.orderType] ?? sale.orderType}`,
    RULE,
    ...sale.items.flatMap(({ name, qty, lineTotal, modifiers = [] }) => [
      `${name.slice(0, 20).padEnd(20)} x${qty}  ${peso(lineTotal)}`,
      ...modifiers.map((modifier) => `+ ${modifier.name}`),
    ]),
    RULE,
    `Subtotal:  ${peso(sale.subtotal)}`,
    sale.discountTotal > 0 && `${discountLabelOf(sale)}: -${peso(sale.discountTotal)}`,
    charge && `${charge.name}: ${peso(charge.amount)}`,
    tax && `${tax.name}: ${peso(tax.amount)}`,
    `TOTAL:     ${peso(sale.total)}`,
    RULE,
    'Payment details:',
    ...tendersOf(sale).map(({ label, amount, reference }) =>
      [`${label}: ${peso(amount)}`, reference].filter(Boolean).join(' · '),
    ),
    ...(isPaidInCash(sale) && tendered !== undefined && change !== undefined
      ? [`Tendered: ${peso(tendered)}`, `Change:   ${peso(change)}`]
      : []),
    RULE,
    sale.transactionKind === 'reward_claim' ? `Processed by: ${rewardProcessorOf(sale)}` : 'Thank you!',
  ];
  return lines.filter(Boolean).join('\n');
}
