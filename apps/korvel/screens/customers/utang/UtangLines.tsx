import type { ReactNode } from 'react';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { CreditTransaction } from '@/apps/korvel/offline/customers/types';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCancelledPayment } from '@/apps/korvel/services/customers/creditBook';
import { creditService, type NamedLine } from '@/apps/korvel/services/customers/creditService';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { clockText } from '@/platform/values/timeTexts';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { useStoredText } from '@/ui/language/useVisibleText';
import { moduleColors } from '@/ui/tokens';

const dayOf = ({ createdAt }: NamedLine) => dayText(createdAt);
const methodOf = ({ paymentMethod }: NamedLine) => paymentMethod && paymentMethodLabel(paymentMethod);

function chipOf(line: NamedLine): KitStatusChipProps {
  const { type, sourceType, isCancelled } = line;
  if (isCancelled) return { label: type === 'payment' ? 'Taken back' : 'Cancelled', tone: 'neutral' };
  if (type === 'payment') return { label: 'Collected', tone: 'success' };
  if (type === 'return') return { label: 'Cancelled', tone: 'neutral' };
  if (isCancelledPayment(line)) return { label: 'Owed again', tone: 'warning' };
  return { label: sourceType === 'pos_sale' ? 'POS Checkout' : 'Utang Added', tone: 'warning' };
}

const columns: ReadonlyArray<RecordColumn<NamedLine>> = [
  { title: 'Date', value: ({ createdAt }) => createdAt, text: dayOf },
  { title: 'Customer', value: ({ customerName }) => customerName },
  { title: 'Phone', value: ({ customerPhone }) => customerPhone },
  { title: 'Description', value: ({ description }) => description },
  { title: 'Reference number', value: ({ referenceNumber }) => referenceNumber },
  { title: 'Paid by', value: methodOf },
  { title: 'Status', value: (line) => chipOf(line).label, isWord: true },
  priceColumn('Amount', ({ amount }) => amount),
];

const EMPTY: Readonly<Record<CreditTransaction['type'], string>> = {
  charge: 'Nobody has bought on utang yet.',
  payment: 'Nobody has paid utang yet.',
  return: 'No utang was cancelled.',
};

export interface UtangLinesProps {
  branch: BranchScope;
  type: CreditTransaction['type'];
  header: ReactNode;
  picker: ReactNode;
}

/** Lists what was written on all accounts, the newest first, day by day. */
export function UtangLines({ branch, type, header, picker }: UtangLinesProps) {
  const say = useStoredText();
  const found = useRecordPages<NamedLine>({
    of: [branch, type],
    domains: ['credit', 'customers'],
    page: (after, limit) => creditService.pageLines(branch, type, { after, limit }),
  });
  const isOfPayments = type === 'payment';
  const { value: collected } = useLoaded({
    of: isOfPayments ? branch : undefined,
    domains: ['credit'],
    load: () => creditService.collectedThisMonth(branch),
  });
  return (
    <RecordList
      found={found}
      columns={columns}
      isNeverTable
      groupOf={(line) => ({ title: dayOf(line) })}
      card={(line) => (
        <KitListRow
          translate={false}
          icon={<KitNameMark name={line.customerName} size={40} />}
          title={line.customerName}
          subtitle={[clockText(line.createdAt), methodOf(line), say(line.description), line.referenceNumber]
            .filter(Boolean)
            .join(' · ')}
          right={formatPeso(line.amount)}
          rightColor={type === 'charge' ? moduleColors.credit.dark : moduleColors.cash.dark}
          chip={<KitStatusChip {...chipOf(line)} />}
          last
        />
      )}
      empty={{ title: EMPTY[type] }}
      exported={{ fileName: `utang-${type}s`, title: 'Utang' }}
      header={
        <>
          {header}
          {isOfPayments && collected !== undefined ? (
            <AmountRow label="Collected this month" amount={collected} />
          ) : null}
        </>
      }
      tools={picker}
    />
  );
}
