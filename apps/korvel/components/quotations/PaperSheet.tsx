import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { sumsOfLine } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import type { PlenboQuotationSnapshot } from '@/apps/korvel/services/quotations/issueQuotation';
import type { HistorySnapshot } from '@/apps/korvel/services/quotations/papers/historyHtml';
import type { SalesReceiptSnapshot } from '@/apps/korvel/services/quotations/papers/salesReceiptHtml';
import type { PlenboStatement } from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import { dayText } from '@/platform/values/businessDate';
import { countedUnit } from '@/platform/values/countedUnit';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontWeight } from '@/ui/tokens';

interface Row {
  id: string;
  title: string;
  detail: ReadonlyArray<string | undefined>;
  amount?: string;
}

interface Told {
  rows: readonly Row[];
  /** What stands there without any. */
  none: string;
  sums: ReadonlyArray<readonly [label: string, amount: number]>;
  promised?: PlenboStatement['paymentSchedule'];
}

function toldBy({ type, snapshot }: BusinessDocument): Told {
  if (type === 'quotation') {
    const { groups, totals } = (snapshot as unknown as PlenboQuotationSnapshot).draft;
    return {
      rows: groups.flatMap(({ name, lines }) =>
        lines.map((line): Row => {
          const isNote = line.lineType === 'note';
          return {
            ...{ id: line.id, title: line.description },
            detail: [
              isNote ? undefined : `${line.quantity} ${countedUnit(line.quantity, line.unit ?? '')}`.trim(),
              name,
            ],
            amount: isNote ? undefined : formatPeso(sumsOfLine(line).net),
          };
        }),
      ),
      none: '',
      sums: [
        ['Subtotal', totals.subtotal],
        ...(totals.discountTotal > 0 ? [['Discounts', -totals.discountTotal] as const] : []),
        ...(totals.taxTotal > 0 ? [['VAT', totals.taxTotal] as const] : []),
        ['Total', totals.grandTotal],
      ],
    };
  }
  if (type === 'statement') {
    const {
      lines,
      carried = [],
      openingBalance,
      closingBalance,
      paymentSchedule,
    } = snapshot as unknown as PlenboStatement;
    return {
      rows: [
        ...lines.map(({ id, documentNumber, description, effectiveDate, debit, credit }) => ({
          ...{ id, title: documentNumber || description },
          detail: [dayText(effectiveDate), documentNumber && description],
          amount: debit ? formatPeso(debit) : `−${formatPeso(credit)}`,
        })),
        ...carried.map(({ documentNumber, description, balance }) => ({
          ...{ id: documentNumber, title: documentNumber, amount: formatPeso(balance) },
          detail: ['Charged before, and still open', description],
        })),
      ],
      none: 'No activity inside this period.',
      sums: [
        ['Opening balance', openingBalance],
        ['Closing balance', closingBalance],
      ],
      promised: paymentSchedule,
    };
  }
  if (type === 'accounts_receivable') {
    const { payments, previousBalance, remainingBalance } = snapshot as unknown as SalesReceiptSnapshot;
    return {
      rows: payments.map(({ amount, method, reference, paidAt }, index) => ({
        ...{ id: String(index), title: paymentMethodLabel(method), amount: formatPeso(amount) },
        detail: [dayText(paidAt), reference],
      })),
      none: '',
      sums: [
        ['Balance before payment', previousBalance],
        ['Remaining balance', remainingBalance],
      ],
    };
  }
  const { rows, columns } = snapshot as unknown as HistorySnapshot;
  const amountAt = columns.indexOf('amount');
  return {
    rows: rows.map((cells, index) => {
      const [title = '', ...others] = cells
        .filter((_, at) => at !== amountAt)
        .map((cell) => String(cell ?? ''));
      const amount = amountAt < 0 ? undefined : formatPeso(Number(cells[amountAt]) || 0);
      return { id: String(index), title, detail: others, amount };
    }),
    none: 'No finalized records match this filter.',
    sums: [],
  };
}

const WIDEST = 460;
/** What a phone's screen has beside the sheet. */
const BESIDE = 64;

interface PaperSheetProps {
  paper: BusinessDocument;
  /** Whose paper it is. */
  shop: string;
}

/** What a paper says, as a phone can draw it: to read before it is printed, and to send as a picture. */
export function PaperSheet({ paper, shop }: PaperSheetProps) {
  const say = useVisibleText();
  const width = Math.min(WIDEST, useWindowDimensions().width - BESIDE);
  const { rows, none, sums, promised = [] } = toldBy(paper);
  return (
    <View style={[styles.sheet, { width }]}>
      <AppText translate={false} style={atoms.semibold}>
        {shop}
      </AppText>
      <AppText translate={false} style={styles.whom}>
        {paper.customerName ?? ''}
      </AppText>
      <AppText translate={false} muted variant="caption">
        {`${paper.number} · ${dayText(paper.date)}`}
      </AppText>
      <AppText translate={false} style={styles.figure}>
        {formatPeso(paper.amount)}
      </AppText>
      {rows.length === 0 ? <AppText muted>{none}</AppText> : null}
      {rows.map(({ id, title, detail, amount }) => (
        <View key={id} style={styles.row}>
          <View style={atoms.words}>
            <AppText style={atoms.semibold}>{title}</AppText>
            <AppText translate={false} muted variant="caption">
              {detail.flatMap((fact) => (fact ? [say(fact)] : [])).join(' · ')}
            </AppText>
          </View>
          <AppText translate={false} style={styles.amount}>
            {amount ?? ''}
          </AppText>
        </View>
      ))}
      {sums.map(([label, amount]) => (
        <View key={label} style={styles.sum}>
          <AppText style={atoms.fill}>{label}</AppText>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(amount)}
          </AppText>
        </View>
      ))}
      {promised.length > 0 ? <AppText style={atoms.bold}>Payment schedule</AppText> : null}
      {promised.map(({ id, dueDate, amount }) => (
        <View key={id} style={styles.sum}>
          <AppText translate={false} style={atoms.fill}>
            {dayText(dueDate)}
          </AppText>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(amount)}
          </AppText>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: { gap: 6, padding: 16, backgroundColor: '#FFFFFF' },
  whom: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold },
  figure: { fontSize: 26, lineHeight: 34, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  row: { flexDirection: 'row', gap: 8, paddingVertical: 6, borderTopWidth: 1, borderTopColor: '#7C8682' },
  sum: { flexDirection: 'row', gap: 8 },
  amount: { fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
