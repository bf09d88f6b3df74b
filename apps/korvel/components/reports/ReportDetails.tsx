import { DetailsPage } from '@/apps/korvel/components/lists/DetailsPage';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { textOf } from '@/apps/korvel/services/printing/exportTable';
import type { ReportTable } from '@/apps/korvel/services/reports/reportTables';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface ReportDetailsProps<R extends { id: string }> {
  table: ReportTable<R>;
  /** The branch and the days of the table: it is read anew when they change. */
  of: unknown;
  /** The days, in words. */
  subtitle: string;
  onClose: () => void;
}

const DOMAINS = ['transactions', 'reports', 'inventory', 'customers', 'employees', 'loyalty'];

/** Lists what a figure is made of, on a page of its own, and as a file. */
export function ReportDetails<R extends { id: string }>({
  table,
  of,
  subtitle,
  onClose,
}: ReportDetailsProps<R>) {
  const say = useVisibleText();
  const { title, columns, receiptOf } = table;
  const found = useRecordPages<R>({ of: [of, title], domains: DOMAINS, page: table.page });
  return (
    <DetailsPage title={title} subtitle={subtitle} onClose={onClose}>
      <RecordList<R>
        found={found}
        columns={columns}
        card={(row) => <Card table={table} row={row} />}
        empty={{ title: 'No rows for this period.' }}
        onOpen={
          receiptOf &&
          ((row) => {
            onClose();
            void pushRoute(`/korvel/transactions?receipt=${encodeURIComponent(receiptOf(row))}`);
          })
        }
        exported={{ fileName: `${title} ${subtitle}`, title: `${say(title)} · ${subtitle}` }}
      />
    </DetailsPage>
  );
}

/** A number or a day, which says nothing without the head of its column. */
const BARE = /^([\d,.]+|[A-Z][a-z]{2} \d+, \d{4})$/;
/** Beside others, an amount may be a price, a cost or a profit. */
const AMOUNT = /^−?₱/;

/** Shows what a row is about first, and its other columns below, as far as there is room. */
function Card<R extends { id: string }>({
  table: { columns, card },
  row,
}: {
  table: ReportTable<R>;
  row: R;
}) {
  const say = useVisibleText();
  const [name, right] = card;
  const textIn = (title: string) => {
    const column = columns.find((known) => known.title === title);
    return column ? textOf(column, row) : '';
  };
  const atRight = textIn(right);
  const isBare = BARE.test(atRight);
  const others = columns.filter(
    ({ title, isForPrograms }) => !isForPrograms && title !== name && (isBare || title !== right),
  );
  const details = others.flatMap((column) => {
    const text = textOf(column, row);
    if (text === '' || text === '—') return [];
    return BARE.test(text) || AMOUNT.test(text) ? `${say(column.title)}: ${text}` : text;
  });
  return (
    <KitListRow
      translate={false}
      title={textIn(name) || '—'}
      // An order's number stands in two columns.
      subtitle={[...new Set(details)].join(' · ')}
      right={isBare ? undefined : atRight}
      wraps
      last
    />
  );
}
