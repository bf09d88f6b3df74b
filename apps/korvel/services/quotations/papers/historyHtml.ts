import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import type { PlenboHistoryRow } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { formatPeso } from '@/platform/values/money';
import { branchPaper, longDay, say } from './branchPaper';

interface HistoryColumn {
  /** On paper, and in a workbook. */
  caption: string;
  header: string;
  value(row: PlenboHistoryRow): string | number | undefined;
}

const inWords = (value: string) => value.replaceAll('_', ' ');

export const HISTORY_COLUMNS = {
  documentNumber: {
    caption: 'Sales invoice / document',
    header: 'Document Number',
    value: ({ documentNumber }) => documentNumber,
  },
  documentType: {
    caption: 'Type',
    header: 'Document Type',
    value: ({ documentType }) => inWords(documentType),
  },
  customer: { caption: 'Client', header: 'Customer', value: ({ customerName }) => customerName },
  date: { caption: 'SI/Bill date', header: 'Date', value: ({ effectiveDate }) => effectiveDate },
  amount: { caption: 'Charge sales', header: 'Amount', value: ({ amount }) => amount },
  status: { caption: 'Status', header: 'Status', value: ({ status }) => inWords(status) },
  equipmentModel: {
    caption: 'Model',
    header: 'Equipment Model',
    value: ({ equipmentModel }) => equipmentModel,
  },
  serialNumber: {
    caption: 'Unit / serial no.',
    header: 'Serial Number',
    value: ({ serialNumber }) => serialNumber,
  },
  repairDate: { caption: 'Repair date', header: 'Repair Date', value: ({ repairDate }) => repairDate },
} as const satisfies Readonly<Record<string, HistoryColumn>>;

export type HistoryColumnKey = keyof typeof HISTORY_COLUMNS;

/** Only the cells that were asked for: it goes to every device. */
export interface HistorySnapshot {
  customerName: string;
  columns: readonly HistoryColumnKey[];
  rows: ReadonlyArray<ReadonlyArray<string | number | null>>;
  /** How many there are, where the paper has the newest of them. */
  total: number;
  dateFrom?: string;
  dateTo?: string;
  preparedBy: string;
  createdAt: string;
  identity?: { businessName: string; branchName: string; branchAddress?: string };
}

const cellHtml = (value: string | number | null, key: HistoryColumnKey | undefined) =>
  key === 'amount'
    ? `<td class="right">${formatPeso(Number(value) || 0)}</td>`
    : `<td>${text(value) || '—'}</td>`;

export function renderPlenboHistoryHtml(
  { columns, rows, total, customerName, dateFrom, dateTo, ...history }: HistorySnapshot,
  template: PlenboQuotationTemplate,
  number: string,
): string {
  const heads = columns.map(
    (key) => `<th${key === 'amount' ? ' class="right"' : ''}>${say(HISTORY_COLUMNS[key].caption)}</th>`,
  );
  const body = rows.map(
    (row) => `<tr>${row.map((value, index) => cellHtml(value, columns[index])).join('')}</tr>`,
  );
  const range = `${dateFrom ? longDay(dateFrom) : say('All dates')} – ${dateTo ? longDay(dateTo) : say('Current')}`;
  const content = `<div class="top"><div><span class="caption">${say('Client')}</span><strong class="whom">${text(customerName)}</strong>${text(range)}</div>
<div><b>${total}</b> ${say('records')}</div></div>
${rows.length < total ? `<p><b>${say('This has the newest records. Narrow the dates for earlier ones.')}</b></p>` : ''}
<table class="lines"><thead><tr>${heads.join('')}</tr></thead><tbody>${body.join('') || `<tr><td colspan="${columns.length}">${say('No finalized records match this filter.')}</td></tr>`}</tbody></table>`;
  return branchPaper({
    template: { ...template, footer: template.footer || `Prepared by ${history.preparedBy}` },
    title: 'CUSTOMER TRANSACTION HISTORY',
    number,
    date: longDay(history.createdAt),
    content,
    style: '.lines { table-layout: fixed } .lines td { white-space: normal; overflow-wrap: anywhere }',
  }).replace('size: A4 portrait', 'size: A4 landscape');
}
