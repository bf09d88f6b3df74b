import { StyleSheet, View } from 'react-native';
import { DrawnSheet } from '@/apps/korvel/screens/inventory/printing/DrawnSheet';
import {
  amountsOf,
  REVIEWED,
  type StockReport,
  stockReportTitle,
  stockReportTotal,
} from '@/apps/korvel/services/inventory/stockReport';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight } from '@/ui/tokens';

const SHOWN = 24;

/** A phone draws no HTML page: the sheet as it will be printed, as far as one screen of it goes. */
export function NativeStockReport({ report }: { report: StockReport }) {
  const amounts = amountsOf(report);
  const { lines } = report;
  return (
    <DrawnSheet gap={4}>
      <View style={styles.head}>
        <AppText style={styles.title}>{stockReportTitle(report)}</AppText>
        <View>
          <AppText translate={false} style={[styles.small, atoms.bold]}>
            {report.branchName}
          </AppText>
          <AppText translate={false} style={styles.small}>
            {report.madeText}
          </AppText>
        </View>
      </View>
      <View style={[styles.row, styles.titles]}>
        <AppText style={[styles.cell, styles.name, atoms.bold]}>Item</AppText>
        <AppText style={[styles.cell, styles.expiry, atoms.bold]}>Expiry</AppText>
        {amounts.map(({ field, title }) => (
          <AppText key={field} style={[styles.cell, styles.number, atoms.bold]}>
            {title}
          </AppText>
        ))}
      </View>
      {lines.slice(0, SHOWN).map((line) => (
        <View key={line.id} style={styles.row}>
          <AppText translate={false} numberOfLines={2} style={[styles.cell, styles.name]}>
            {line.name}
          </AppText>
          <AppText translate={false} style={[styles.cell, styles.expiry]}>
            {line.expiry}
          </AppText>
          {amounts.map(({ field }) => (
            <AppText key={field} translate={false} style={[styles.cell, styles.number]}>
              {line[field]}
            </AppText>
          ))}
        </View>
      ))}
      {lines.length > SHOWN ? (
        <AppText muted style={styles.small}>
          {fillText('+ {count} more in the PDF and CSV', { count: lines.length - SHOWN })}
        </AppText>
      ) : null}
      <View style={[styles.row, styles.totals]}>
        <AppText style={[styles.cell, styles.name, atoms.bold]}>TOTAL</AppText>
        <View style={styles.expiry} />
        {amounts.map(({ field }) => (
          <AppText key={field} translate={false} style={[styles.cell, styles.number, atoms.bold]}>
            {stockReportTotal(report, field)}
          </AppText>
        ))}
      </View>
      <AppText muted style={[styles.small, atoms.centered]}>
        {REVIEWED}
      </AppText>
    </DrawnSheet>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingBottom: 6,
    marginBottom: 6,
    borderBottomWidth: 1.5,
    borderBottomColor: colors.brand,
  },
  title: { fontSize: 14, fontWeight: fontWeight.bold, textTransform: 'uppercase' },
  small: { fontSize: 10, lineHeight: 14, textAlign: 'right' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 22,
    paddingHorizontal: 4,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  titles: { backgroundColor: colors.surfaceSubtle },
  totals: { borderTopWidth: 1.5, borderTopColor: colors.brand, borderBottomWidth: 0 },
  cell: { fontSize: 10, lineHeight: 13 },
  name: { flex: 3 },
  expiry: { flex: 1.4 },
  number: { flex: 1.2, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
