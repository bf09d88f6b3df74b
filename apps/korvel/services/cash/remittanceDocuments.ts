import { splitCashDrawerDeductions } from '@/apps/korvel/offline/cash/cashRules';
import type {
  CoveredTransactionSnapshot,
  Remittance,
  RemittanceStatus,
} from '@/apps/korvel/offline/cash/records';
import { escapeDocumentText } from '@/apps/korvel/services/printing/documents/documentFields';
import { exportTable, type TableColumn, type TableFormat } from '@/apps/korvel/services/printing/exportTable';
import { sendText } from '@/platform/paper/sendText';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import type { ListedRemittance } from './remittanceService';

const STATUS_LABELS: Record<RemittanceStatus, string> = {
  draft: 'Draft',
  submitted_for_review: 'Submitted',
  needs_review: 'Needs review',
  completed: 'Completed',
  pending_owner_approval: 'Pending owner approval',
  needs_correction: 'Needs correction',
  approved: 'Approved',
  rejected: 'Rejected',
  voided_duplicate: 'Duplicate corrected',
};

export const labelStatus = (status: RemittanceStatus): string => STATUS_LABELS[status] ?? status;

export const businessDateOf = ({ businessDate, createdAt }: Remittance): string =>
  businessDate || philippineBusinessDate(createdAt);

export const remittedAmount = ({ actualRemittance, countedCash }: Remittance): number =>
  actualRemittance ?? countedCash ?? 0;

export const cashierOf = ({ shift }: Remittance): string => shift.cashierName || shift.cashierId || '';

const destinationText = ({ recipient }: Remittance): string => {
  if (!recipient) return '—';
  return recipient.destination === 'safe_vault' ? 'safe / vault' : recipient.destination.replaceAll('_', ' ');
};

const times = new Intl.DateTimeFormat('en-PH', {
  timeZone: 'Asia/Manila',
  dateStyle: 'medium',
  timeStyle: 'short',
});

export function timeText(time: string | undefined): string {
  const read = new Date(time ?? '');
  return Number.isNaN(read.getTime()) ? '—' : times.format(read);
}

/** A day in the Philippines as people read it: "Dec 24, 2026". */
export const dayText = (day: string): string =>
  new Intl.DateTimeFormat('en-PH', { timeZone: 'Asia/Manila', dateStyle: 'medium' }).format(
    new Date(`${day}T12:00:00+08:00`),
  );

/** "Cash out", "Expense" and "Bills" of a hand-over. */
export function cashOutOf({ deductions, shift, verifiedCashOuts }: Remittance) {
  const counted = deductions ?? shift.drawerDeductions ?? [];
  const { manualCashOut, other, expenses, bills } = splitCashDrawerDeductions(counted);
  return { cashOut: counted.length > 0 ? manualCashOut + other : verifiedCashOuts, expenses, bills };
}

/** The columns of the exported history. */
export const historyColumns: ReadonlyArray<TableColumn<ListedRemittance>> = [
  { title: 'Business date', value: businessDateOf },
  { title: 'Branch', value: ({ shift, branchId }) => shift.branchName ?? branchId },
  { title: 'Cashier', value: cashierOf },
  { title: 'Transactions', value: ({ shift }) => shift.transactionCount },
  {
    title: 'Covered receipts',
    // The rest of a long list stands in records of its own.
    value: ({ coveredTransactions, partIds, shift }) =>
      partIds ? shift.transactionCount : coveredTransactions.length,
  },
  { title: 'Covered receipt cash', value: (remittance) => remittance.coveredTransactionCashTotal },
  {
    title: 'Receipt numbers',
    value: ({ coveredTransactions }) =>
      coveredTransactions.map(({ receiptNumber }) => receiptNumber).join(' | '),
  },
  { title: 'Recipient', value: ({ recipient }) => recipient?.recipientName },
  { title: 'Destination', value: destinationText },
  { title: 'Location', value: ({ recipient }) => recipient?.location },
  { title: 'Reference', value: ({ recipient }) => recipient?.referenceNumber },
  { title: 'Opening float', value: ({ openingFloat }) => openingFloat },
  {
    title: 'Expected cash tender',
    value: ({ paymentBreakdown }) =>
      paymentBreakdown.find(({ method }) => method === 'cash')?.expectedAmount ?? 0,
  },
  { title: 'Expected cash', value: ({ expectedCash }) => expectedCash },
  { title: 'Remitted', value: remittedAmount },
  { title: 'Difference', value: ({ difference }) => difference },
  { title: 'Status', value: ({ status }) => labelStatus(status) },
  { title: 'Reason', value: ({ overallReason }) => overallReason },
  { title: 'Sync status', value: ({ syncStatus }) => syncStatus },
];

type ReceiptOfRemittance = Partial<CoveredTransactionSnapshot>;

const receiptColumns = (remittance: Remittance): ReadonlyArray<TableColumn<ReceiptOfRemittance>> => [
  { title: 'Remittance', value: () => remittance.id },
  { title: 'Business date', value: () => businessDateOf(remittance) },
  { title: 'Status', value: () => labelStatus(remittance.status) },
  { title: 'Cashier', value: () => cashierOf(remittance) },
  { title: 'Receipt', value: ({ receiptNumber }) => receiptNumber },
  { title: 'Transaction', value: ({ transactionNumber }) => transactionNumber },
  { title: 'Sale time', value: ({ createdAt }) => createdAt },
  { title: 'Sale total', value: ({ transactionTotal }) => transactionTotal },
  { title: 'Cash', value: ({ cashAmount }) => cashAmount },
  { title: 'Customer', value: ({ customerName }) => customerName },
  { title: 'POS unit', value: ({ posUnitId }) => posUnitId },
  { title: 'Shift', value: ({ shiftId }) => shiftId },
];

/** Where a document says it is from. */
export interface DocumentPlace {
  businessName: string;
  branchName?: string;
}

const branchOf = ({ shift, branchId }: Remittance, { branchName }: DocumentPlace) =>
  shift.branchName ?? branchName ?? branchId;

/** The receipts whose cash one hand-over took, as a file. Answers what to tell about it. */
export function exportReceipts(
  format: TableFormat,
  remittance: Remittance,
  place: DocumentPlace,
): Promise<string> {
  const branch = branchOf(remittance, place);
  const none: ReceiptOfRemittance = {
    receiptNumber: 'No covered cash receipts',
    transactionTotal: 0,
    cashAmount: 0,
    posUnitId: remittance.shift.posUnitId,
    shiftId: remittance.shift.shiftId,
  };
  const { coveredTransactions } = remittance;
  return exportTable<ReceiptOfRemittance>(
    format,
    {
      fileName: `${place.businessName}-${branch}-remittance-${remittance.id}-receipts`,
      title: `${place.businessName} · ${branch} · Remittance ${remittance.id} covered receipts`,
      columns: receiptColumns(remittance),
    },
    async () => (coveredTransactions.length > 0 ? coveredTransactions : [none]),
  );
}

export function shareRemittance(remittance: Remittance, place: DocumentPlace): Promise<void> {
  const branch = branchOf(remittance, place);
  const recipient = remittance.recipient?.recipientName;
  const text = [
    `${place.businessName} · ${branch}`,
    'REMITTANCE SLIP',
    `Date: ${businessDateOf(remittance)}`,
    `Cashier: ${cashierOf(remittance)}`,
    `Declared remittance: ${formatPeso(remittedAmount(remittance))}`,
    `Status: ${labelStatus(remittance.status)}`,
    ...(recipient ? [`Recipient: ${recipient}`] : []),
  ].join('\n');
  return sendText({ title: `${branch} remittance`, text });
}

/** The A4 slip that both sides sign. */
export function remittanceSlipHtml(
  remittance: Remittance,
  place: DocumentPlace,
  { hidesExpectedCash = false }: { hidesExpectedCash?: boolean } = {},
): string {
  const text = (value: string | undefined) => escapeDocumentText(value ?? '');
  const facts: ReadonlyArray<[caption: string, value: string, kind?: string]> = [
    ['Cashier', text(cashierOf(remittance))],
    ['Declared remittance', formatPeso(remittedAmount(remittance)), 'main'],
    ...(hidesExpectedCash
      ? []
      : ([
          ['Expected cash', formatPeso(remittance.expectedCash)],
          ['Difference', formatPeso(remittance.difference)],
        ] as Array<[string, string]>)),
    ['Recipient', text(remittance.recipient?.recipientName) || '—'],
  ];
  const rows = remittance.coveredTransactions.map(
    ({ receiptNumber, createdAt, customerName, cashAmount }, index) =>
      `<tr><td>${index + 1}</td><td class="receipt">${text(receiptNumber)}</td><td>${timeText(createdAt)}</td>
      <td>${text(customerName) || 'Walk-in'}</td><td class="cash">${formatPeso(cashAmount)}</td></tr>`,
  );
  return `<!doctype html><html><head><meta charset="utf-8"><title>Remittance Slip</title><style>
@page{size:A4 portrait;margin:8mm}
*{box-sizing:border-box}
body{margin:0;color:#17211d;font:10px Arial,sans-serif}
.page{min-height:281mm;padding:6mm;border:1px solid #cbd8d2;display:flex;flex-direction:column}
.document-copy .page{min-height:0}
header{height:18mm;display:flex;justify-content:space-between;border-bottom:3px solid #2e7d7a}
header div:last-child{text-align:right;line-height:1.5}
.brand{color:#2e7d7a;font-size:18px;font-weight:700}
.facts{display:grid;grid-template-columns:repeat(4,1fr);gap:2mm;margin:4mm 0}
.facts div{border:1px solid #cbd8d2;padding:2mm}
.facts span{display:block;color:#5d7068;margin-bottom:1mm}
.facts .main{color:#2e7d7a;font-size:15px}
table{width:100%;border-collapse:collapse}
th,td{border:1px solid #cbd8d2;padding:1.4mm;text-align:center}
th{background:#eef5f2}
.receipt{text-align:left}.cash{text-align:right}
.signatures{display:flex;gap:12mm;margin-top:auto;padding-top:16mm}
.signatures div{flex:1;border-top:1px solid #17211d;padding-top:1mm;text-align:center}
footer{margin-top:5mm;color:#5d7068;font-size:8px;text-align:center}
</style></head><body><main class="page">
<header><div><div class="brand">${text(place.businessName) || 'Korvel'}</div>REMITTANCE SLIP</div>
<div><strong>${text(branchOf(remittance, place))}</strong><br>${text(businessDateOf(remittance))}<br>${labelStatus(remittance.status)}</div></header>
<section class="facts">${facts
    .map(
      ([caption, value, kind = '']) =>
        `<div><span>${caption}</span><strong class="${kind}">${value}</strong></div>`,
    )
    .join('')}</section>
<table><thead><tr><th>#</th><th>Receipt</th><th>Date / Time</th><th>Customer</th><th>Cash</th></tr></thead>
<tbody>${rows.join('') || '<tr><td colspan="5">No receipt lines attached.</td></tr>'}</tbody></table>
<section class="signatures"><div>Prepared by / Date</div><div>Received by / Date</div></section>
<footer>Generated in Korvel · reviewed in-app before printing or sharing</footer>
</main></body></html>`;
}
