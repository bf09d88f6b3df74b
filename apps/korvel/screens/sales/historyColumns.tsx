import { View } from 'react-native';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import type { TableColumn } from '@/apps/korvel/services/printing/exportTable';
import {
  displayNumberOf,
  type TransactionLedgerEntry,
} from '@/apps/korvel/services/sales/rules/transactionLedger';
import { AppText } from '@/ui/AppText';
import { fontSize } from '@/ui/tokens';
import { entryAmount } from './EntryRow';
import { EntryChip, wayOfEntry } from './entryLook';

/** Each till counts its own orders; the customer's receipt has a number of its own. */
function Numbers({ entry }: { entry: TransactionLedgerEntry }) {
  const number = displayNumberOf(entry);
  return (
    <View>
      <AppText translate={false} numberOfLines={1} style={{ fontSize: fontSize.body }}>
        {number}
      </AppText>
      {entry.receiptNumber && entry.receiptNumber !== number ? (
        <AppText muted translate={false} variant="caption" numberOfLines={1}>
          {entry.receiptNumber}
        </AppText>
      ) : null}
    </View>
  );
}

export const historyColumns: readonly RecordColumn<TransactionLedgerEntry>[] = [
  { title: 'Number', value: displayNumberOf, draw: (entry) => <Numbers entry={entry} />, share: 3.6 },
  {
    title: 'Date',
    value: ({ createdAt }) => createdAt,
    // On a narrow table the day stands on one line and the time, as a whole, on the next.
    text: ({ createdAt }) =>
      saleTimeText(createdAt)
        .join(' · ')
        .replace(/\s(?=[AP]M$)/i, '\u00a0'),
    share: 2.3,
  },
  { title: 'Customer', value: ({ customerName }) => customerName, share: 2 },
  { title: 'Payment', value: wayOfEntry, share: 1.5 },
  { title: 'Total', value: ({ total }) => total, text: entryAmount, isNumber: true, share: 1.5 },
  {
    title: 'Status',
    value: ({ status }) => status,
    draw: (entry) => <EntryChip entry={entry} />,
    share: 1.8,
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
