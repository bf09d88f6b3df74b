import type { Customer } from '@/apps/korvel/offline/customers/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { printHtml } from '@/platform/paper/print';
import { CENTAVO_TOLERANCE, formatPeso, roundMoney } from '@/platform/values/money';
import { documentIdentity, escapeDocumentText } from './documentFields';

/** What a statement reads of an order for another day. */
export interface StatementAdvanceOrder {
  orderNumber: string;
  createdAt: string;
  readyDate?: string;
  total: number;
  paidAmount?: number;
  balanceDue: number;
}

export interface StatementCateringBooking {
  bookingNumber: string;
  createdAt: string;
  eventType?: string;
  eventDate?: string;
  promisedPaymentDate?: string;
  grandTotal: number;
  amountPaid?: number;
  balanceDue: number;
}

export interface CustomerStatementInput {
  businessId: string;
  branchId: string;
  customer: Customer;
  transactions: readonly SaleTransaction[];
  advanceOrders: readonly StatementAdvanceOrder[];
  cateringBookings: readonly StatementCateringBooking[];
  documentType?: 'statement' | 'billing';
}

export interface CustomerStatementRow {
  date: string;
  number: string;
  description: string;
  total: number;
  paid: number;
  balance: number;
  due: string;
}

const days = new Intl.DateTimeFormat('en-PH', {
  timeZone: 'Asia/Manila',
  month: 'short',
  day: '2-digit',
  year: 'numeric',
});

function dayOf(text: string | undefined): string {
  const time = new Date(text ?? '');
  return Number.isNaN(time.getTime()) ? (text ?? '') : days.format(time);
}

const money = (amount: number) => formatPeso(Math.max(0, Number.isFinite(amount) ? amount : 0));
const isOwed = (amount: number) => amount > CENTAVO_TOLERANCE;

const statusOf = ({ balance, paid }: CustomerStatementRow) => {
  if (!isOwed(balance)) return 'Paid';
  return isOwed(paid) ? 'Partially Paid' : 'Unpaid';
};

export function customerStatementRowHtml(row: CustomerStatementRow, number: number): string {
  const status = statusOf(row);
  const cells: ReadonlyArray<readonly [content: string, place?: string]> = [
    [String(number), 'center'],
    [escapeDocumentText(dayOf(row.date))],
    [`<strong>${escapeDocumentText(row.number)}</strong>`],
    [escapeDocumentText(row.description) || '—'],
    [money(row.total), 'right'],
    [money(row.paid), 'right'],
    [money(row.balance), 'right'],
    [`<span class="status ${status.toLowerCase().replace(' ', '-')}">${status}</span>`, 'center'],
    [(isOwed(row.balance) && escapeDocumentText(row.due)) || '—'],
  ];
  return `<tr>${cells.map(([content, place]) => `<td${place ? ` class="${place}"` : ''}>${content}</td>`).join('')}</tr>`;
}

/**
 * Payments of utang go to the customer's account, not to a sale: they have paid for the oldest ones first. Without a
 * balance of the account, all that was bought on utang counts as owed.
 */
function owedBySale(sales: readonly SaleTransaction[], accountBalance = Number.POSITIVE_INFINITY) {
  const owed = new Map<string, number>();
  let left = accountBalance;
  const newestFirst = [...sales].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  for (const { id, payments, status } of newestFirst) {
    const onUtang = payments
      .filter(({ method }) => method === 'utang')
      .reduce((sum, { amount }) => sum + amount, 0);
    const amount = status === 'voided' || status === 'refunded' ? 0 : roundMoney(Math.min(onUtang, left));
    owed.set(id, amount);
    left -= amount;
  }
  return owed;
}

const describeItems = ({ items }: SaleTransaction) => {
  const names = items.slice(0, 3).map(({ qty, name }) => `${qty} × ${name}`);
  return names.join(', ') + (items.length > 3 ? ` +${items.length - 3}` : '');
};

/** Oldest first, as a ledger is read. */
export function customerStatementRows(
  { transactions, advanceOrders, cateringBookings }: CustomerStatementInput,
  accountBalance?: number,
): CustomerStatementRow[] {
  const owed = owedBySale(transactions, accountBalance);
  return [
    ...transactions.map((sale) => {
      const total = roundMoney(sale.total - (sale.refundedTotal ?? 0));
      const balance = Math.min(total, owed.get(sale.id) ?? 0);
      return {
        date: sale.createdAt,
        number: sale.receiptNumber || sale.transactionNumber,
        description: describeItems(sale),
        total,
        paid: roundMoney(total - balance),
        balance,
        due: dayOf(sale.creditDueDate),
      };
    }),
    ...advanceOrders.map(({ createdAt, orderNumber, readyDate, total, paidAmount, balanceDue }) => ({
      date: createdAt,
      number: orderNumber,
      description: 'Advance order',
      total,
      paid: paidAmount ?? roundMoney(total - balanceDue),
      balance: balanceDue,
      due: dayOf(readyDate),
    })),
    ...cateringBookings.map((booking) => ({
      date: booking.createdAt,
      number: booking.bookingNumber,
      description: ['Catering', booking.eventType].filter(Boolean).join(' · '),
      total: booking.grandTotal,
      paid: booking.amountPaid ?? roundMoney(booking.grandTotal - booking.balanceDue),
      balance: booking.balanceDue,
      due: dayOf(booking.promisedPaymentDate || booking.eventDate),
    })),
  ].sort((a, b) => a.date.localeCompare(b.date));
}

function documentHtml(
  input: CustomerStatementInput,
  profile: BusinessProfile,
  rows: CustomerStatementRow[],
): string {
  const { businessId, branchId, customer, documentType = 'statement' } = input;
  const isBilling = documentType === 'billing';
  const title = isBilling ? 'Billing Statement' : 'Statement of Account';
  const sum = (key: 'total' | 'paid' | 'balance') =>
    money(rows.reduce((all, row) => all + Math.max(0, row[key]), 0));
  const lines = (texts: ReadonlyArray<string | undefined>) =>
    texts.flatMap((text) => (text?.trim() ? [escapeDocumentText(text.trim())] : [])).join('<br>');
  const name = escapeDocumentText(profile.businessName);
  return `<!doctype html><html><head><meta charset="utf-8"><title>${title} - ${escapeDocumentText(customer.customerName)}</title><style>
@page { size: A4 portrait; margin: 12mm }
body { margin: 0; font: 10px/1.45 system-ui, -apple-system, Roboto, sans-serif; color: #1b2a26; background: #fff; print-color-adjust: exact; -webkit-print-color-adjust: exact }
header { display: flex; justify-content: space-between; gap: 12mm; padding-bottom: 4mm; border-bottom: 3px solid #164B3F }
h1 { margin: 0; font-size: 18px; color: #164B3F }
h2 { margin: 0 0 1mm; font-size: 15px; text-align: right }
section { display: flex; justify-content: space-between; gap: 12mm; margin: 5mm 0 }
.owed { font-size: 18px; font-weight: 800; text-align: right }
table { width: 100%; border-collapse: collapse }
th { padding: 5px; background: #164B3F; color: #fff; font-size: 8px; text-align: left; text-transform: uppercase }
td { padding: 5px; vertical-align: top; border-bottom: 1px solid #d7e3df; overflow-wrap: anywhere }
tr { break-inside: avoid; page-break-inside: avoid }
tfoot td { font-weight: 800; border-top: 2px solid #164B3F }
.center { text-align: center }
.right { text-align: right; white-space: nowrap }
.status { padding: 1px 6px; border-radius: 8px; white-space: nowrap; background: #e6f5ec; color: #14663c }
.status.partially-paid { background: #fff3d6; color: #7a5200 }
.status.unpaid { background: #fde8e6; color: #a3261b }
</style></head><body ${documentIdentity(businessId, branchId, `customer-${documentType}`, customer.id)}>
<header><div><h1>${name}</h1>${lines([profile.branchName, profile.address, profile.phone, profile.tin && `TIN ${profile.tin}`])}</div>
<div class="right"><h2>${title}</h2>${dayOf(new Date().toISOString())}</div></header>
<section><div><strong>${escapeDocumentText(customer.customerName)}</strong><br>${lines([customer.phone, customer.email])}</div>
<div class="right">${isBilling ? 'Please pay' : 'Balance'}<div class="owed">${sum('balance')}</div></div></section>
<table><thead><tr><th class="center">#</th><th>Date</th><th>Number</th><th>Description</th><th class="right">Total</th><th class="right">Paid</th><th class="right">Balance</th><th class="center">Status</th><th>Due</th></tr></thead>
<tbody>${rows.map((row, index) => customerStatementRowHtml(row, index + 1)).join('')}</tbody>
<tfoot><tr><td colspan="4">Total</td><td class="right">${sum('total')}</td><td class="right">${sum('paid')}</td><td class="right">${sum('balance')}</td><td colspan="2"></td></tr></tfoot></table>
</body></html>`;
}

export async function buildCustomerStatementHtml(input: CustomerStatementInput): Promise<string> {
  const { businessId, branchId, customer } = input;
  const [profile, account] = await Promise.all([
    getBranchReceiptProfile(businessId, branchId),
    creditService.accountOf({ businessId, branchId }, customer.id),
  ]);
  const rows = customerStatementRows(input, account?.balance);
  if (rows.length === 0) throw new Error('There is nothing to put on this statement.');
  return documentHtml(input, profile, rows);
}

export const previewCustomerStatement = async (input: CustomerStatementInput): Promise<void> =>
  printHtml(await buildCustomerStatementHtml(input));

export const shareCustomerStatement = async (input: CustomerStatementInput): Promise<void> =>
  exportHtmlPdf(`statement-${input.customer.customerName}`, await buildCustomerStatementHtml(input));
