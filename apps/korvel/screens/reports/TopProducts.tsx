/*
 * Lists products as ranked rows, each with a bar measured against the first row, and reports a
 * tapped row through onOpen. It does no sorting: rank, highlight and bar length all trust the
 * order in which the products arrive. The measure named by `by` sets the bar and the bold figure,
 * while the other measure goes underneath in small print.
 */
import { StyleSheet, View } from 'react-native';
import type { TopProductEntry } from '@/apps/korvel/services/reports/soldProducts';
import { fillText } from '@/platform/values/filledText';
import { formatNumber } from '@/platform/values/formatNumber';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, moduleColors, radii, spacing } from '@/ui/tokens';

export interface TopProductsProps {
  /**
   * Must be sorted from high to low by the same measure as `by`, since the first entry sets the
   * scale.
   */
  products: readonly TopProductEntry[];
  /**
   * Doubles as the property name read from each product, so both values have to be numeric fields
   * of the entry.
   */
  by: 'qtySold' | 'grossSales';
  /** The receipts with it. */
  onOpen: (product: TopProductEntry) => void;
}

/** The best first, each with its part of the best. */
export function TopProducts({ products, by, onOpen }: TopProductsProps) {
  const say = useVisibleText();
  // The floor of 1 avoids dividing by zero when the best product has 0, and covers an empty list
  // too.
  const most = Math.max(1, products[0]?.[by] ?? 0);
  // Comes after useVisibleText, as a hook may not be skipped on some renders.
  if (products.length === 0) return <AppText muted>No products sold in this period.</AppText>;
  return (
    <View>
      {products.map((product, index) => {
        const { productId, name, qtySold, grossSales } = product;
        // Put into the reader's language here, because the AppText that shows it has translation
        // turned off. It is made once and used in either the large or the small place.
        const sold = say(fillText('{count} sold', { count: formatNumber(qtySold) }));
        // Bar width is the product's part of the best: 10 against 40 gives 25%. Anything under 2%
        // is drawn as 2%, so even a product with 0 keeps a visible stub.
        return (
          <Tappable
            key={productId}
            onPress={() => onOpen(product)}
            hoveredStyle={atoms.softer}
            style={[styles.row, index > 0 && styles.line]}
          >
            <View style={[styles.rank, index === 0 && styles.first]}>
              <AppText translate={false} style={[styles.place, index === 0 && styles.firstPlace]}>
                {index + 1}
              </AppText>
            </View>
            <View style={atoms.words}>
              <AppText translate={false} numberOfLines={2} style={styles.name}>
                {name}
              </AppText>
              <View aria-hidden style={styles.track}>
                <View style={[styles.bar, { width: `${Math.max(2, (product[by] / most) * 100)}%` }]} />
              </View>
            </View>
            <View style={styles.right}>
              <AppText translate={false} style={styles.amount}>
                {by === 'qtySold' ? sold : formatPeso(grossSales)}
              </AppText>
              <AppText translate={false} style={styles.other}>
                {by === 'qtySold' ? formatPeso(grossSales) : sold}
              </AppText>
            </View>
          </Tappable>
        );
      })}
    </View>
  );
}

/**
 * The track clips its bar, so the bar's ends follow the rounded track.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 56,
    paddingVertical: spacing.sm,
  },
  line: { borderTopWidth: 1, borderTopColor: colors.border },
  rank: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 15,
    backgroundColor: moduleColors.reports.soft,
  },
  first: { backgroundColor: moduleColors.reports.primary },
  place: { color: moduleColors.reports.dark, fontSize: 13, fontWeight: fontWeight.bold },
  firstPlace: { color: colors.textOnBrand },
  name: { fontSize: 13.5, lineHeight: 18, fontWeight: fontWeight.semibold },
  track: {
    height: 6,
    marginTop: 3,
    borderRadius: radii.pill,
    backgroundColor: colors.border,
    overflow: 'hidden',
  },
  bar: { height: 6, borderRadius: radii.pill, backgroundColor: moduleColors.reports.primary },
  right: { alignItems: 'flex-end' },
  amount: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  other: { color: colors.neutralText, fontSize: 12, lineHeight: 16, fontVariant: ['tabular-nums'] },
});
