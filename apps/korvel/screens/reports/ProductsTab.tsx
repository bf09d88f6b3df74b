import FileSpreadsheet from 'lucide-react-native/icons/file-spreadsheet';
import { StyleSheet, View } from 'react-native';
import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { LinkRow } from '@/apps/korvel/components/reports/LinkRow';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  dayColumn,
  inventoryTable,
  soldItemsTable,
  tableOf,
} from '@/apps/korvel/services/reports/reportTables';
import { topProductsTable } from '@/apps/korvel/services/reports/shortTables';
import {
  findSlowMoving,
  orderedFrom,
  type SlowMovingEntry,
} from '@/apps/korvel/services/reports/soldProducts';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { formatNumber } from '@/platform/values/formatNumber';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors } from '@/ui/tokens';
import { countText, moneyText, unlessNone } from './figureTexts';
import { NothingYet } from './NothingYet';
import type { ReportTabProps } from './reportTabs';
import { TopProducts } from './TopProducts';

function lastSoldText({ daysInactive }: SlowMovingEntry): string {
  return daysInactive === undefined
    ? 'Never sold'
    : fillText('Last sold {count} days ago', { count: daysInactive });
}

const FEW = 10;

export function ProductsTab({ branch, period, report, onOpen }: ReportTabProps) {
  const { inventory } = report;
  const { value: slow, state: slowState } = useLoaded({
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
          dayColumn<SlowMovingEntry>('Last Sold', ({ lastSoldAt }) => lastSoldAt, 'Never sold'),
          { title: 'Days Inactive', value: ({ daysInactive }) => daysInactive, isNumber: true },
        ],
        slow.map((entry) => ({ ...entry, id: entry.productId })),
      ),
    );
  if (inventory?.totalProducts === 0 && report.sales.transactionCount === 0) {
    return (
      <NothingYet title="No products yet." route="/korvel/products?openAdd=1" label="Add the first product" />
    );
  }
  const inStock =
    inventory &&
    Math.max(
      0,
      inventory.totalProducts -
        inventory.lowStockCount -
        inventory.outOfStockCount -
        inventory.notCountedCount,
    );
  return (
    <>
      <FigureCards
        figures={[
          {
            label: 'Products',
            value: countText(inventory?.totalProducts),
            hint: 'Tracked SKUs',
            onPress: () => onOpen(inventoryTable(branch)),
          },
          { label: 'In Stock', value: countText(inStock), hint: 'Ready to sell', tone: 'success' },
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
          ...(mayBuy
            ? [
                {
                  label: 'Ordered from suppliers',
                  value: moneyText(ordered?.amount),
                  onPress: () => void pushRoute('/korvel/purchase-orders'),
                },
              ]
            : []),
        ]}
      />
      <KitSectionCard title="Need Reorder" subtitle="Low and out-of-stock counts from live inventory.">
        <FigureCards
          figures={[
            {
              label: 'Low Stock',
              value: countText(inventory?.lowStockCount),
              hint: 'Below threshold',
              tone: unlessNone(inventory?.lowStockCount, 'warning'),
              onPress: () => onOpen(inventoryTable(branch, 'Low Stock', 'low_stock')),
            },
            {
              label: 'Out of Stock',
              value: countText(inventory?.outOfStockCount),
              hint: 'Unavailable now',
              tone: unlessNone(inventory?.outOfStockCount, 'danger'),
              onPress: () => onOpen(inventoryTable(branch, 'Out of Stock', 'out_of_stock')),
            },
            ...(inventory?.notCountedCount
              ? [
                  {
                    label: 'Not counted yet',
                    value: countText(inventory.notCountedCount),
                    onPress: () => onOpen(inventoryTable(branch, 'Not counted yet', 'not_counted')),
                  },
                ]
              : []),
          ]}
        />
      </KitSectionCard>
      <View style={styles.columns}>
        <View style={styles.column}>
          <KitSectionCard
            title="Top Selling"
            subtitle="Products with the most units sold."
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
            subtitle="Products with stock but no recent sales."
            actionLabel="View & export"
            onAction={slow && slow.length > 0 ? openSlow : undefined}
          >
            {slow?.length === 0 ? <AppText muted>No slow-moving products found.</AppText> : null}
            {slow?.slice(0, FEW).map((entry, index, all) => (
              <KitListRow
                key={entry.productId}
                translate={false}
                title={entry.name}
                right={`${formatNumber(entry.currentStock, 2)} ${countedUnit(entry.currentStock, entry.unit)}`}
                rightSub={<AppText style={styles.slow}>{lastSoldText(entry)}</AppText>}
                last={index === Math.min(FEW, all.length) - 1}
              />
            ))}
          </KitSectionCard>
        </View>
      </View>
      {/* It would run away from the finger when the products above it come. */}
      {slowState === 'loading' ? null : (
        <KitSectionCard padded={false}>
          <LinkRow
            isFirst
            icon={FileSpreadsheet}
            title="Complete Inventory Export"
            subtitle="Every current inventory row with product codes, stock, cost, selling price, threshold, and status."
            onPress={() => onOpen(inventoryTable(branch))}
          />
        </KitSectionCard>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  column: { flexGrow: 1, flexBasis: 320, minWidth: 0 },
  slow: { color: colors.neutralText, fontSize: 12, lineHeight: 16 },
});
