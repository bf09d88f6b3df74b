import { StyleSheet, View } from 'react-native';
import { Bars } from '@/apps/korvel/components/charts/Bars';
import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { receiptsTable, soldItemsTable } from '@/apps/korvel/services/reports/reportTables';
import { dailySalesTable, methodsTable, topProductsTable } from '@/apps/korvel/services/reports/shortTables';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { moduleColors } from '@/ui/tokens';
import { Comparisons } from './Comparisons';
import { HardwareFigures } from './HardwareFigures';
import { MethodShares } from './MethodShares';
import { QuickReports } from './QuickReports';
import type { ReportTabProps } from './reportTabs';
import { SalesCard } from './SalesCard';
import { SoldShares } from './SoldShares';
import { TopProducts } from './TopProducts';

const { primary } = moduleColors.reports;

const hourText = (hour: number) => `${hour % 12 || 12}${hour < 12 ? 'am' : 'pm'}`;

/** Shows what was sold, when, and what of it came back. */
export function SalesTab(props: ReportTabProps) {
  const { branch, period, report, onOpen, onTab } = props;
  const { sales } = report;
  const openProduct = ({ productId, name }: { productId: string; name: string }) =>
    onOpen(soldItemsTable(branch, period, name, `item:${productId}`));
  const open = (title: string, part: string) => () => onOpen(receiptsTable(branch, period, title, part));
  if (sales.transactionCount + sales.voidCount + sales.refundCount === 0) {
    return (
      <KitSectionCard title="No Sales In This Period">
        <AppText muted>Choose more days, or complete a sale from the POS.</AppText>
      </KitSectionCard>
    );
  }
  return (
    <>
      <SalesCard
        period={period}
        total={sales.netSales}
        refunded={sales.refundAmount}
        days={sales.dailySales}
        onOpen={(days) => onOpen(receiptsTable(branch, days, 'Sales', 'sales'), days)}
        onTable={() => onOpen(dailySalesTable(sales))}
      />
      <FigureCards
        figures={[
          {
            label: 'Gross sales',
            value: formatPeso(sales.grossSales),
            onPress: open('Gross sales', 'sales'),
          },
          { label: 'Transactions', value: String(sales.transactionCount) },
          { label: 'Avg. sale', value: formatPeso(sales.averageTransactionValue) },
          {
            label: 'Discounts',
            value: formatPeso(sales.discountTotal),
            onPress: open('Discounts', 'discounts'),
          },
          {
            label: 'Service charge',
            value: formatPeso(sales.serviceChargeTotal),
            onPress: open('Service charge', 'charges'),
          },
        ]}
      />
      <HardwareFigures {...props} />
      <View style={atoms.wrapMd}>
        <View style={styles.column}>
          <KitSectionCard
            title="Top 10 products — quantity share"
            subtitle="Tap an item to see the purchase days, quantity, and purchase count for this filtered date range."
          >
            <SoldShares branch={branch} period={period} report={report} onOpen={openProduct} />
          </KitSectionCard>
        </View>
        <View style={styles.column}>
          <KitSectionCard
            title="Top Selling Products"
            subtitle="Ranked by sales in this period."
            actionLabel="View & export"
            onAction={() => onOpen(topProductsTable(report.topBySales))}
          >
            <TopProducts products={report.topBySales} by="grossSales" onOpen={openProduct} />
          </KitSectionCard>
        </View>
      </View>
      <KitSectionCard title="Cancellations" subtitle="Voids and refunds in this period">
        <FigureCards
          isSmall
          figures={[
            {
              label: 'Voided',
              value: String(sales.voidCount),
              tone: sales.voidCount > 0 ? 'danger' : undefined,
              onPress: open('Voided', 'voids'),
            },
            { label: 'Refunds', value: String(sales.refundCount), onPress: open('Refunds', 'refunds') },
            {
              label: 'Refund amount',
              value: formatPeso(sales.refundAmount),
              tone: sales.refundAmount > 0 ? 'warning' : undefined,
              onPress: open('Refunds', 'refunds'),
            },
          ]}
        />
      </KitSectionCard>
      <View style={atoms.wrapMd}>
        <View style={styles.column}>
          <KitSectionCard
            title="Sales by Payment Method"
            subtitle="Tender mix by amount and share."
            actionLabel="View & export"
            onAction={() => onOpen(methodsTable(sales))}
          >
            <MethodShares {...props} />
          </KitSectionCard>
        </View>
        <View style={styles.column}>
          <KitSectionCard title="Busiest hours">
            <Bars
              name="Busiest hours"
              bars={hoursOpen(sales.hours).map(({ hour, count }) => ({
                key: String(hour),
                label: hourText(hour),
                value: count,
              }))}
              color="#A17BE8"
              strongColor={primary}
              format={String}
              formatLine={(value) => String(Math.round(value))}
            />
          </KitSectionCard>
        </View>
      </View>
      <Comparisons report={report} />
      <QuickReports onTab={onTab} opened="sales" />
    </>
  );
}

/** Answers the hours from the first to the last in which anything was sold. */
function hoursOpen(hours: ReportTabProps['report']['sales']['hours']) {
  const first = hours[0]?.hour ?? 0;
  const last = hours.at(-1)?.hour ?? -1;
  return Array.from({ length: last - first + 1 }, (_, index) => ({
    hour: first + index,
    count: hours.find(({ hour }) => hour === first + index)?.count ?? 0,
  }));
}

const styles = StyleSheet.create({
  column: { flexGrow: 1, flexBasis: 320, minWidth: 0 },
});
