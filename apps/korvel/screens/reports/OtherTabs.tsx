import { StyleSheet, View } from 'react-native';
import { DividedTotal } from '@/apps/korvel/components/charts/DividedTotal';
import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import { payFigures } from '@/apps/korvel/services/reports/peopleFigures';
import { periodText } from '@/apps/korvel/services/reports/reportPeriods';
import {
  customersTable,
  employeesTable,
  expensesTable,
  inventoryTable,
  loyaltyTable,
  membershipsTable,
  remittancesTable,
  soldItemsTable,
  tableOf,
} from '@/apps/korvel/services/reports/reportTables';
import { methodsTable, topProductsTable } from '@/apps/korvel/services/reports/shortTables';
import {
  findSlowMoving,
  orderedFrom,
  type SlowMovingEntry,
} from '@/apps/korvel/services/reports/soldProducts';
import { readSpending } from '@/apps/korvel/services/reports/spendingFigures';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors } from '@/ui/tokens';
import { MethodShares } from './MethodShares';
import type { ReportTabProps } from './reportTabs';
import { TopProducts } from './TopProducts';

const numbers = new Intl.NumberFormat('en-PH', { maximumFractionDigits: 2 });
const countText = (count: number | undefined) => (count === undefined ? undefined : numbers.format(count));
const moneyText = (amount: number | undefined) => (amount === undefined ? undefined : formatPeso(amount));
const unlessNone = <T extends string>(count: number | undefined, tone: T): T | undefined =>
  count ? tone : undefined;

export function PaymentsTab(props: ReportTabProps) {
  const { salesByMethod: paid, grossSales } = props.report.sales;
  const digital = roundMoney(paid.gcash + paid.maya + paid.qrph);
  const top = PAYMENT_ROWS.reduce((most, row) => (paid[row.key] > paid[most.key] ? row : most));
  return (
    <>
      <FigureCards
        figures={[
          { label: 'Total Tendered', value: formatPeso(grossSales) },
          { label: 'Top Method', value: formatPeso(paid[top.key]), hint: top.label },
          { label: 'Cash', value: formatPeso(paid.cash), hint: 'Drawer cash sales' },
          { label: 'Digital', value: formatPeso(digital), hint: 'GCash, Maya, QRPH' },
          { label: 'Utang', value: formatPeso(paid.utang), hint: 'Sold, and still to be paid' },
        ]}
      />
      <KitSectionCard
        title="Sales by Payment Method"
        actionLabel="View & export"
        onAction={() => props.onOpen(methodsTable(props.report.sales))}
      >
        <MethodShares {...props} />
      </KitSectionCard>
    </>
  );
}

function lastSoldText({ daysInactive }: SlowMovingEntry): string {
  return daysInactive === undefined
    ? 'Never sold'
    : fillText('Last sold {count} days ago', { count: daysInactive });
}

/** In place of a page full of zeros. */
const Nothing = ({ title, route, label }: { title: string; route: string; label: string }) => (
  <KitSectionCard>
    <KitEmptyState title={title} action={{ label, onPress: () => void pushRoute(route) }} />
  </KitSectionCard>
);

const FEW = 10;

export function ProductsTab({ branch, period, report, onOpen }: ReportTabProps) {
  const { inventory } = report;
  const { value: slow } = useLoaded({
    of: branch,
    domains: ['inventory', 'transactions'],
    load: () => findSlowMoving(branch),
  });
  const mayBuy = useCan('purchase_orders.manage');
  const { value: ordered } = useLoaded({
    of: mayBuy ? branch : undefined,
    by: period,
    domains: ['purchase_orders'],
    load: () => orderedFrom(branch, period),
  });
  const openSlow = () =>
    slow &&
    onOpen(
      tableOf(
        'Slow Moving Products',
        [
          { title: 'Product', value: ({ name }) => name },
          { title: 'Current Stock', value: ({ currentStock }) => currentStock, isNumber: true },
          { title: 'Last Sold', value: ({ lastSoldAt }) => lastSoldAt ?? 'Never sold' },
          { title: 'Days Inactive', value: ({ daysInactive }) => daysInactive, isNumber: true },
        ],
        slow.map((entry) => ({ ...entry, id: entry.productId })),
      ),
    );
  if (inventory?.totalProducts === 0 && report.sales.transactionCount === 0) {
    return (
      <Nothing title="No products yet." route="/korvel/products?openAdd=1" label="Add the first product" />
    );
  }
  return (
    <>
      <FigureCards
        figures={[
          {
            label: 'Products',
            value: countText(inventory?.totalProducts),
            onPress: () => onOpen(inventoryTable(branch)),
          },
          {
            label: 'Low Stock',
            value: countText(inventory?.lowStockCount),
            tone: unlessNone(inventory?.lowStockCount, 'warning'),
            onPress: () => onOpen(inventoryTable(branch, 'Low Stock', 'low_stock')),
          },
          {
            label: 'Out of Stock',
            value: countText(inventory?.outOfStockCount),
            tone: unlessNone(inventory?.outOfStockCount, 'danger'),
            onPress: () => onOpen(inventoryTable(branch, 'Out of Stock', 'out_of_stock')),
          },
          {
            label: 'Expiring',
            value: countText(inventory?.expiringCount),
            tone: unlessNone(inventory?.expiringCount, 'warning'),
            onPress: () => onOpen(inventoryTable(branch, 'Expiring', 'expiring')),
          },
          {
            label: 'Movements',
            value: countText(inventory?.movementCount),
            hint: 'Known to this device',
          },
          ...(ordered
            ? [
                {
                  label: 'Ordered from suppliers',
                  value: formatPeso(ordered.amount),
                  onPress: () => void pushRoute('/korvel/purchase-orders'),
                },
              ]
            : []),
        ]}
      />
      <View style={styles.columns}>
        <View style={styles.column}>
          <KitSectionCard
            title="Top Selling"
            actionLabel="View & export"
            onAction={() => onOpen(topProductsTable(report.topByQuantity))}
          >
            <TopProducts
              products={report.topByQuantity}
              by="qtySold"
              onOpen={({ productId, name }) =>
                onOpen(soldItemsTable(branch, period, name, `item:${productId}`))
              }
            />
          </KitSectionCard>
        </View>
        <View style={styles.column}>
          <KitSectionCard
            title="Slow Moving"
            actionLabel="View & export"
            onAction={slow && slow.length > 0 ? openSlow : undefined}
          >
            {slow?.length === 0 ? <AppText muted>No slow-moving products found.</AppText> : null}
            {slow?.slice(0, FEW).map((entry, index, all) => (
              <KitListRow
                key={entry.productId}
                translate={false}
                title={entry.name}
                right={`${numbers.format(entry.currentStock)} ${entry.unit}`}
                rightSub={<AppText style={styles.slow}>{lastSoldText(entry)}</AppText>}
                last={index === Math.min(FEW, all.length) - 1}
              />
            ))}
          </KitSectionCard>
        </View>
      </View>
    </>
  );
}

export function CustomersTab({ branch, period, report, onOpen }: ReportTabProps) {
  const { customers, loyalty, membership } = report;
  if (customers?.totalCustomers === 0) {
    return (
      <Nothing title="No customers yet." route="/korvel/customers?add=1" label="Add the first customer" />
    );
  }
  return (
    <>
      <KitSectionCard title="Customers">
        <FigureCards
          figures={[
            {
              label: 'Total customers',
              value: countText(customers?.totalCustomers),
              onPress: () => onOpen(customersTable(branch)),
            },
            { label: 'New', value: countText(customers?.newCustomers) },
            {
              label: 'Returning',
              value: countText(customers?.repeatCustomers),
              hint: 'Collected points more than once',
            },
            { label: 'Archived', value: countText(customers?.archivedCustomers) },
          ]}
        />
      </KitSectionCard>
      <KitSectionCard title="Loyalty points">
        <FigureCards
          figures={[
            {
              label: 'Active points',
              value: countText(loyalty?.activePointBalance),
              hint: loyalty && fillText('With {count} customers', { count: loyalty.customerCount }),
            },
            {
              label: 'Earned',
              value: countText(loyalty?.pointsEarned),
              onPress: () => onOpen(loyaltyTable(branch, period)),
            },
            {
              label: 'Redeemed',
              value: countText(loyalty?.pointsRedeemed),
              onPress: () => onOpen(loyaltyTable(branch, period)),
            },
            { label: 'Reversed', value: countText(loyalty?.pointsReversed) },
          ]}
        />
      </KitSectionCard>
      <KitSectionCard title="Memberships">
        <FigureCards
          figures={[
            {
              label: 'Active members',
              value: countText(membership?.activeCount),
              onPress: () => onOpen(membershipsTable(branch)),
            },
            {
              label: 'Expiring soon',
              value: countText(membership?.expiringSoonCount),
              tone: unlessNone(membership?.expiringSoonCount, 'warning'),
            },
            { label: 'Expired', value: countText(membership?.expiredCount) },
            { label: 'Renewals', value: countText(membership?.renewalCount) },
            { label: 'Cancelled', value: countText(membership?.cancelledCount) },
          ]}
        />
      </KitSectionCard>
    </>
  );
}

export function ExpensesTab({ branch, period, onOpen }: ReportTabProps) {
  const { value: spent } = useLoaded({
    of: branch,
    by: period,
    domains: ['expenses'],
    load: () => readSpending(branch, period),
  });
  return (
    <>
      <DividedTotal
        label="Expenses"
        note={periodText(period)}
        total={spent?.total}
        parts={(spent?.categories ?? []).map(({ id, name, color, total }) => ({
          key: id,
          label: name,
          amount: total,
          color: color || colors.neutralText,
        }))}
        isList
        onOpen={(categoryId) => {
          const title = spent?.categories.find(({ id }) => id === categoryId)?.name;
          onOpen(expensesTable(branch, period, { title, categoryId }));
        }}
      />
      <FigureCards
        figures={[
          { label: "Today's Expenses", value: moneyText(spent?.today) },
          { label: 'This Week', value: moneyText(spent?.week), hint: 'Last 7 calendar days' },
          { label: 'This Month', value: moneyText(spent?.month), hint: 'Month to date' },
          {
            label: 'Largest Expense',
            value: spent?.largest && formatPeso(spent.largest.amount),
            hint: spent?.largest?.description || spent?.largest?.categoryName,
            isHintTranslated: false,
          },
        ]}
      />
      <KitSectionCard
        title="Recent Expenses"
        actionLabel="View & export"
        onAction={spent && spent.recent.length > 0 ? () => onOpen(expensesTable(branch, period)) : undefined}
      >
        {spent?.recent.length === 0 ? <AppText muted>No expenses in this period</AppText> : null}
        {spent?.recent.map(({ id, description, categoryName, date, amount }, index, all) => (
          <KitListRow
            key={id}
            translate={false}
            title={description || categoryName}
            subtitle={dayText(date)}
            right={formatPeso(amount)}
            last={index === all.length - 1}
          />
        ))}
      </KitSectionCard>
    </>
  );
}

export function EmployeesTab({ branch, period, report, onOpen }: ReportTabProps) {
  const { employees, remittance } = report;
  const maySeePay = useCan('payroll.view');
  const { value: pay } = useLoaded({
    of: maySeePay ? branch : undefined,
    by: period,
    domains: ['payroll'],
    load: () => payFigures(branch, period),
  });
  const openPay = () => void pushRoute('/korvel/payroll');
  return (
    <>
      <KitSectionCard title="Employees">
        <FigureCards
          figures={[
            {
              label: 'Active employees',
              value: countText(employees?.activeCount),
              onPress: () => onOpen(employeesTable(branch)),
            },
            { label: 'On leave', value: countText(employees?.onLeaveCount) },
            { label: 'Inactive', value: countText(employees?.inactiveCount) },
            {
              label: 'No longer here',
              value: employees && countText(employees.resignedCount + employees.terminatedCount),
            },
          ]}
        />
      </KitSectionCard>
      {maySeePay ? (
        <KitSectionCard title="Payroll">
          <FigureCards
            figures={[
              {
                label: 'Next payday',
                value: pay && dayText(pay.next),
                hint: 'The last day that it pays for',
                onPress: openPay,
              },
              {
                label: 'Last Payroll',
                value: pay && (pay.last ? formatPeso(pay.last.total) : '—'),
                hint: pay
                  ? pay.last
                    ? fillText('{count} paid on {date}', {
                        count: pay.last.count,
                        date: dayText(pay.last.paidAt),
                      })
                    : 'No run'
                  : undefined,
                onPress: openPay,
              },
              {
                label: 'Wages paid',
                value: moneyText(pay?.total),
                hint: periodText(period),
                isHintTranslated: false,
              },
            ]}
          />
        </KitSectionCard>
      ) : null}
      <KitSectionCard title="Remittance summary">
        <FigureCards
          figures={[
            {
              label: 'Counted cash',
              value: moneyText(remittance?.countedCashTotal),
              onPress: () => onOpen(remittancesTable(branch, period)),
            },
            { label: 'Expected cash', value: moneyText(remittance?.expectedCashTotal) },
            {
              label: 'Difference',
              value: moneyText(remittance?.differenceTotal),
              tone: unlessNone(remittance?.differenceTotal, 'danger'),
            },
            {
              label: 'Needs review',
              value: countText(remittance?.needsReviewCount),
              tone: unlessNone(remittance?.needsReviewCount, 'warning'),
              onPress: () => void pushRoute('/korvel/cash?tab=remittance-history'),
            },
          ]}
        />
      </KitSectionCard>
    </>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  column: { flexGrow: 1, flexBasis: 320, minWidth: 0 },
  slow: { color: colors.neutralText, fontSize: 12, lineHeight: 16 },
});
