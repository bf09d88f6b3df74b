import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { shortTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { goodsText, shortNumber } from '@/apps/korvel/components/sales/soldText';
import type { TableColumn } from '@/apps/korvel/services/printing/exportTable';
import {
  displayNumberOf,
  type TransactionLedgerEntry,
} from '@/apps/korvel/services/sales/rules/transactionLedger';
import { entryAmount } from './EntryRow';
import { EntryChip, wayOfEntry } from './entryLook';

export const historyColumns: ReadonlyArray<RecordColumn<TransactionLedgerEntry>> = [
  { title: 'Goods', value: ({ items }) => goodsText(items), share: 3.4 },
  { title: 'Total', value: ({ total }) => total, text: entryAmount, isNumber: true, share: 1.5 },
  {
    title: 'Time',
    value: ({ createdAt }) => createdAt,
    text: ({ createdAt }) => shortTimeText(createdAt),
    share: 1.8,
  },
  { title: 'Customer', value: ({ customerName }) => customerName, share: 1.8 },
  { title: 'Payment', value: wayOfEntry, share: 1.3 },
  {
    title: 'Number',
    value: displayNumberOf,
    // Each till counts its own sales, and the rest of a number is the same for all of a day.
    text: (entry) => `#${shortNumber(displayNumberOf(entry))}`,
  },
  {
    title: 'Status',
    value: ({ status }) => status,
    draw: (entry) => <EntryChip entry={entry} />,
    share: 1.6,
  },
];

/** "2026-12-23 21:05" by the device's clock, as spreadsheets read it. */
function localTime(time: string): string {
  const at = new Date(time);
  return Number.isNaN(at.getTime())
    ? ''
    : `${at.toLocaleDateString('sv')} ${at.toLocaleTimeString('sv').slice(0, 5)}`;
}

const isVoided = ({ status }: TransactionLedgerEntry) => status === 'voided';

/** The sum of the column "Total" is what the business took: nothing for a voided sale, less than nothing for a refund. */
export const exportedColumns: ReadonlyArray<TableColumn<TransactionLedgerEntry>> = [
  { title: 'Number', value: displayNumberOf },
  { title: 'Receipt No.', value: ({ receiptNumber }) => receiptNumber },
  { title: 'Date', value: ({ createdAt }) => localTime(createdAt) },
  { title: 'Status', value: ({ status }) => status },
  { title: 'Customer', value: ({ customerName }) => customerName },
  { title: 'Items', value: ({ items }) => items.map(({ name, qty }) => `${qty} × ${name}`).join(', ') },
  { title: 'Payment', value: ({ payments }) => payments.map(({ method }) => method).join(', ') },
  {
    title: 'Reference',
    value: ({ payments }) => payments.flatMap((paid) => paid.referenceNumber ?? []).join(', '),
  },
  { title: 'Discount', value: ({ discountTotal }) => discountTotal },
  {
    title: 'Total',
    value: (entry) => (isVoided(entry) ? 0 : entry.ledgerEntryKind === 'refund' ? -entry.total : entry.total),
  },
  { title: 'Voided', value: (entry) => (isVoided(entry) ? entry.total : 0) },
  { title: 'Note', value: ({ note, voidReason }) => note ?? voidReason },
];
