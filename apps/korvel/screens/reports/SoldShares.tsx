/*
 * Draws a ring and a legend of the most sold products, with the latest selling days of one of them
 * below. The products and totals arrive ready in the report; just the daily figures of the chosen
 * product are loaded here, keyed by branch, product and period. A tap on a legend row moves the
 * choice, and the link under the days hands that product to onOpen. Ring and legend pick colours
 * by position in the same list, so both have to walk it in the same order.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { percentOf, Ring } from '@/apps/korvel/components/charts/Ring';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { dailySumsOf, type Period } from '@/apps/korvel/offline/figures/figures';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { LiveReports } from '@/apps/korvel/services/reports/liveReports';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatNumber } from '@/platform/values/formatNumber';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/**
 * Taken by place in the list, wrapping round: index 9 gets the last colour and index 10 would get
 * the first again.
 */
const COLORS = [
  '#6D28D9',
  '#0D9488',
  '#EA580C',
  '#2563EB',
  '#DB2777',
  '#65A30D',
  '#D97706',
  '#0891B2',
  '#B91C1C',
  '#64748B',
];
/**
 * Kept out of COLORS, so no product shares a colour with the remainder.
 */
const REST = '#D7E0DE';
const NEWEST_DAYS = 7;

export interface SoldSharesProps {
  branch: BranchScope;
  period: Period;
  /**
   * Has to cover the same branch and period as the other props: the blank lines come from its
   * daily sales, the real ones from a read with `period`.
   */
  report: LiveReports;
  /** All receipts with the item. */
  onOpen: (product: { productId: string; name: string }) => void;
}

/** How much of all that was sold each of the ten commonest items is, and on which days people bought it. */
export function SoldShares({ branch, period, report, onOpen }: SoldSharesProps) {
  const products = report.topByQuantity;
  const all = report.sales.soldQuantity;
  const [chosenId, setChosenId] = useState<string>();
  // The choice is stored as an id and looked up on each render, so a new report brings its own
  // figures for it. Before a tap, or once the chosen item has left the list, the first product
  // stands in. An empty list gives undefined.
  const chosen = products.find(({ productId }) => productId === chosenId) ?? products[0];
  // Stays above the early return, because hooks must run in the same order on every render.
  const { value: days, state } = useLoaded({
    of: chosen && { ...branch, id: chosen.productId },
    by: period,
    domains: ['transactions'],
    // Reversed to put the newest day first, which the slice to NEWEST_DAYS below relies on.
    load: async () => (await dailySumsOf(branch, period, [`item:${chosen?.productId}`])).reverse(),
  });
  if (!chosen) return <AppText muted>No sold products in this date range.</AppText>;
  // The cards below keep their place while the days are read: the best item is sold on nearly all days that have sales.
  const daysWithSales = report.sales.dailySales.filter(({ count }) => count > 0);
  // While loading, blank lines are made from the last selling days: of 20 such days the final 7
  // are kept and turned newest first. If `days` is undefined once loading is over, the list is
  // empty and the whole panel, link included, is left out.
  const lines =
    state === 'loading'
      ? daysWithSales
          .slice(-NEWEST_DAYS)
          .reverse()
          .map(({ date }) => ({ day: date, name: ' ', sold: ' ' }))
      : (days ?? []).slice(0, NEWEST_DAYS).map(({ day, quantity, count }) => ({
          day,
          name: dayText(day),
          sold:
            count === 1
              ? fillText('{quantity} on 1 receipt', { quantity: formatNumber(quantity) })
              : fillText('{quantity} on {count} receipts', { quantity: formatNumber(quantity), count }),
        }));
  // With 120 sold in all and 90 of them listed, the remainder is 30. The floor of 0 prevents a
  // negative slice if the listed quantities ever exceed the total.
  const shown = products.reduce((sum, { qtySold }) => sum + qtySold, 0);
  const parts = [
    ...products.map(({ name, qtySold }, index) => ({
      label: name,
      value: qtySold,
      color: COLORS[index % COLORS.length] ?? REST,
    })),
    { label: 'Everything else', value: Math.max(0, all - shown), color: REST },
  ];
  // Legend shares are of everything sold, not of the listed sum, so they may add up to less than
  // 100. Comparing with `chosen` by identity works because it is taken from this same array.
  return (
    <View style={atoms.gapMd}>
      <View style={styles.chart}>
        <Ring name="Quantity share" parts={parts} size={132} />
        <View style={styles.all}>
          <AppText translate={false} style={styles.count}>
            {formatNumber(all)}
          </AppText>
          <AppText muted>products sold</AppText>
        </View>
      </View>
      <View style={styles.legend}>
        {products.map((product, index) => (
          <Tappable
            key={product.productId}
            {...markChosen(product === chosen)}
            onPress={() => setChosenId(product.productId)}
            hoveredStyle={atoms.softer}
            style={[styles.item, product === chosen && atoms.soft]}
          >
            <View style={[styles.dot, { backgroundColor: COLORS[index % COLORS.length] }]} />
            <AppText translate={false} numberOfLines={1} style={atoms.fill}>
              {product.name}
            </AppText>
            <AppText translate={false} style={atoms.bold}>
              {formatNumber(product.qtySold)}
            </AppText>
            <AppText translate={false} style={styles.share}>
              {`${percentOf(product.qtySold, all)}%`}
            </AppText>
          </Tappable>
        ))}
      </View>
      {lines.length > 0 ? (
        <View style={styles.days}>
          <AppText translate={false} style={atoms.bold}>
            {chosen.name}
          </AppText>
          {lines.map(({ day, name, sold }) => (
            <View key={day} style={atoms.line}>
              <AppText style={atoms.fill}>{name}</AppText>
              <AppText>{sold}</AppText>
            </View>
          ))}
          <Tappable onPress={() => onOpen(chosen)} style={styles.more}>
            <AppText style={styles.moreText}>All receipts with it</AppText>
          </Tappable>
        </View>
      ) : null}
    </View>
  );
}

/**
 * The fixed share width and tabular digits keep the percentages in one column.
 */
const styles = StyleSheet.create({
  chart: { flexDirection: 'row', alignItems: 'center', gap: spacing.lg },
  all: { flexShrink: 1 },
  count: { fontSize: 26, lineHeight: 33, fontWeight: fontWeight.bold },
  legend: { gap: 2 },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 40,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.sm,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  share: { width: 42, color: colors.textMuted, textAlign: 'right', fontVariant: ['tabular-nums'] },
  days: { gap: 6, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSofter },
  more: { minHeight: 44, justifyContent: 'center' },
  moreText: { color: colors.brandDark, fontWeight: fontWeight.bold },
});
