import { countAlike } from '@/apps/korvel/offline/pos/alikeGoods';
import { pricedUnit, sheetText, soldQuantity } from '@/apps/korvel/offline/pos/measureWords';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import type { OperationalOrder } from '@/apps/korvel/services/orders/operationalOrder';
import type { ReceivedPayment } from '@/apps/korvel/services/orders/orderPayments';
import {
  documentIdentity,
  escapeDocumentText as text,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { paperPage } from '@/apps/korvel/services/printing/documents/paperPage';
import {
  type PaperColumn,
  paperTable,
  sumsTable,
} from '@/apps/korvel/services/printing/documents/paperTable';
import {
  centerThermalText,
  largeThermalText,
  thermalColumns,
  thermalDivider,
  wrapThermalText,
} from '@/apps/korvel/services/printing/thermal/thermalText';
import { joined } from '@/platform/values/filledText';
import {
  CENTAVO_TOLERANCE,
  formatAmount,
  formatPeso,
  formatPrice,
  plainPrice,
  roundMoney,
} from '@/platform/values/money';
import { sayOnPaper as say } from '@/platform/values/sayOnPaper';
import { clockText, longDayText, wholeTimeText } from '@/platform/values/timeTexts';
import { writeQuantity } from '@/platform/values/typedQuantity';

/**
 * The paper that a customer is handed for an order for another day: the same on A4 and on the receipt
 * printer.
 */
export interface OrderPaper {
  businessId: string;
  branchId: string;
  id: string;
  /** The kind of paper, among those that an order has: each keeps its own corrections. */
  kind: string;
  title: string;
  /** The title in the head of a slip, which has less room. */
  slipTitle: string;
  number: string;
  customerName: string;
  customerPhone?: string;
  /** The facts in their order; those without a value are left out on a slip, and have a dash on A4. */
  facts: ReadonlyArray<{ label: string; value?: string; isOnSlip?: boolean }>;
  lines: ReadonlyArray<{
    name: string;
    note?: string;
    quantity: number;
    unit: string;
    /** The quantity on a slip, which has no column for units: "3 strips". */
    sold?: string;
    price: number;
    amount: number;
  }>;
  discount?: number;
  total: number;
  /** The worth of goods that came back. */
  returned?: number;
  paid: number;
  balance: number;
  menu?: readonly string[];
  payments: readonly ReceivedPayment[];
  notes?: string;
}

export const momentOnPaper = (instant?: string): string => say(wholeTimeText(instant));
/** "January 9, 2027", of a day or an instant. */
export const dayOnPaper = (date?: string): string => say(longDayText(date));
/** "12:00 PM", of "12:00" or an instant. */
export const clockOnPaper = (time?: string): string => say(clockText(time));

const KINDS = {
  deposit: 'Deposit',
  installment: 'Installment',
  full_payment: 'Full Payment',
  refund: 'Refund',
} as const;

const STYLE = `<style>
.facts { display: grid; grid-template-columns: repeat(3, 1fr); gap: 8px 18px; margin: 0 0 14px }
.facts div { min-width: 0; overflow-wrap: anywhere }
.sums { width: 50%; margin: 10px 0 14px auto; break-inside: avoid }
.sums td { padding: 4px 6px; border-bottom: 1px solid #7C8682 }
.sums td + td { text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums }
.sums .strong td { font-weight: bold; font-size: 13px; border-bottom: 2px solid #111 }
h3 { margin: 16px 0 4px; font-size: 12px; break-after: avoid }
.menu { margin: 0 0 10px; padding-left: 18px; columns: 2; column-gap: 30px }
.menu li { break-inside: avoid; padding: 1px 0 }
.lines small { display: block; font-size: 10px }
.notes { white-space: pre-wrap; overflow-wrap: anywhere }
</style>`;

/** The sums below the lines: whoever adds up the lines comes to the total. */
function sumsOf({ lines, discount = 0, total, returned = 0, paid, balance }: OrderPaper) {
  const subtotal = roundMoney(lines.reduce((sum, { amount }) => sum + amount, 0));
  const added = roundMoney(total - subtotal + discount);
  const rows: ReadonlyArray<false | readonly [label: string, amount: number, isStrong: boolean]> = [
    subtotal !== total && ['Subtotal', subtotal, false],
    discount > 0 && ['Discount', -discount, false],
    added > CENTAVO_TOLERANCE && ['Service charge and tax', added, false],
    ['Grand total', total, true],
    returned > 0 && ['Returned', -returned, false],
    ['Payments received', paid, false],
    ['Balance due', balance, true],
  ];
  return rows.flatMap((row) => (row ? [row] : []));
}

/** The goods of an order, as its papers list them. */
export const orderedGoods = (
  { lines }: Pick<OperationalOrder, 'lines'>,
  usualUnit = '',
): OrderPaper['lines'][number][] =>
  countAlike(lines.filter(({ status }) => status !== 'cancelled')).map((line) => ({
    name: line.name,
    note: joined(sheetText(line.roofing), line.note),
    quantity: line.quantity,
    unit: pricedUnit(line) || usualUnit,
    sold: soldQuantity({ ...line, price: line.unitPrice, qty: line.quantity }),
    price: line.unitPrice,
    amount: line.lineTotal,
  }));

const isOwed = ({ balance }: OrderPaper) => balance > 0;

export function orderPaperHtml(paper: OrderPaper, profile: Partial<BusinessProfile>): string {
  const { customerName, customerPhone, facts, lines, menu, payments, notes, number, title } = paper;
  type Line = OrderPaper['lines'][number];
  const goods: ReadonlyArray<PaperColumn<Line>> = [
    {
      title: say('Description'),
      className: 'name',
      cell: ({ name, note }) => ({ html: text(name) + (note ? `<small>${text(note)}</small>` : '') }),
    },
    { title: say('Qty'), align: 'right', cell: ({ quantity }) => writeQuantity(quantity) },
    { title: say('Unit'), cell: ({ unit }) => unit },
    { title: say('Price'), align: 'right', cell: ({ price }) => formatPrice(price) },
    { title: say('Amount'), align: 'right', cell: ({ amount }) => formatPeso(amount) },
  ];
  const received: ReadonlyArray<PaperColumn<ReceivedPayment>> = [
    { title: say('Date'), cell: ({ createdAt }) => momentOnPaper(createdAt) },
    { title: say('Type'), cell: ({ kind }) => say(KINDS[kind]) },
    { title: say('Method'), cell: ({ method }) => say(paymentMethodLabel(method)) },
    { title: say('Reference'), className: 'name', cell: ({ referenceNumber }) => referenceNumber || '—' },
    { title: say('Amount'), align: 'right', cell: ({ amount }) => formatPeso(amount) },
  ];
  return paperPage({
    title,
    date: number,
    from: profile,
    attributes: documentIdentity(paper.businessId, paper.branchId, paper.kind, paper.id),
    note: say('Printed {time}', { time: momentOnPaper(new Date().toISOString()) }),
    content: `${STYLE}<section class="top"><div><span class="caption">${say('Customer')}</span>
<strong class="whom">${text(customerName)}</strong>${text(customerPhone ?? '')}</div>
<div class="sum"><span class="caption">${say(isOwed(paper) ? 'Balance due' : 'Paid in full')}</span><strong data-value>${formatPeso(isOwed(paper) ? paper.balance : roundMoney(paper.total - (paper.returned ?? 0)))}</strong></div></section>
<section class="facts">${facts.map(({ label, value }) => `<div><span class="caption">${say(label)}</span>${text(value || '—')}</div>`).join('')}</section>
${paperTable(goods, lines)}
${sumsTable(
  sumsOf(paper).map(([label, amount, isStrong]) => ({
    label: say(label),
    amount: formatPeso(amount),
    className: isStrong ? 'strong' : undefined,
  })),
)}
${menu ? `<h3>${say('Selected menu')}</h3><ul class="menu">${(menu.length > 0 ? menu : [say('No menu items recorded')]).map((name) => `<li>${text(name)}</li>`).join('')}</ul>` : ''}
<h3>${say('Payment history')}</h3>${paperTable(received, payments, { none: say('No payments recorded') })}
${notes ? `<h3>${say('Notes')}</h3><div class="notes">${text(notes)}</div>` : ''}`,
  });
}

/** The paper for a receipt printer. The shop, the customer and what is left to pay are large. */
export function orderSlipText(
  paper: OrderPaper,
  { businessName, branchName, address, phone }: Partial<BusinessProfile>,
  columns: number,
): string {
  const wrap = (value: string | undefined) => (value?.trim() ? wrapThermalText(value, columns) : []);
  const centred = (value: string | undefined) => (value?.trim() ? centerThermalText(value, columns) : []);
  const pair = (label: string, amount: number) => thermalColumns(label, formatAmount(amount), columns);
  const strong = (rows: readonly string[]) => rows.map((row) => `<M>${row}</M>`);
  const divider = thermalDivider(columns);
  const { menu = [], notes } = paper;
  return [
    ...largeThermalText(businessName?.trim() || 'Quimba', columns),
    ...centred(branchName),
    ...centred(address),
    ...centred(phone),
    divider,
    ...centred(paper.slipTitle).map((row) => `<EM>${row}</EM>`),
    ...centred(paper.number),
    divider,
    ...strong(wrap(paper.customerName)),
    ...wrap(paper.customerPhone),
    ...paper.facts.flatMap(({ label, value, isOnSlip = true }) =>
      value && isOnSlip ? wrap(`${say(label)}: ${value}`) : [],
    ),
    divider,
    ...paper.lines.flatMap(({ name, note, quantity, sold = writeQuantity(quantity), price, amount }) => [
      ...wrap(name),
      ...pair(`  ${sold} x ${plainPrice(price)}`, amount),
      ...(note ? wrap(`${say('Note')}: ${note}`) : []),
    ]),
    divider,
    ...sumsOf(paper).flatMap(([label, amount, isStrong]) => {
      const rows = pair(say(label), amount);
      return isStrong ? strong(rows) : rows;
    }),
    divider,
    ...(menu.length > 0
      ? [...wrap(say('Selected menu')), ...menu.flatMap((name) => wrap(`- ${name}`)), divider]
      : []),
    ...wrap(notes),
    ...centred(say('Thank you')),
    '',
  ].join('\n');
}
