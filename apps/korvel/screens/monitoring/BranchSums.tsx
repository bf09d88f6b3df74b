import { StyleSheet, View } from 'react-native';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import type { SalesReport } from '@/apps/korvel/services/reports/salesReport';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface BranchSum {
  id: string;
  name: string;
  value: string;
  details?: string;
}

export interface BranchSumsProps {
  title: string;
  total: string;
  branches: readonly BranchSum[];
  /** The branch that the screen shows. */
  shownId: string;
  onChoose: (id: string) => void;
  onClose: () => void;
}

/** One number, branch by branch. A tap on one shows that branch. */
export function BranchSums({ title, total, branches, shownId, onChoose, onClose }: BranchSumsProps) {
  return (
    <DetailsDialog
      title={title}
      subtitle="Each branch for itself, and all of them together"
      onClose={onClose}
    >
      <View>
        {branches.map(({ id, name, value, details }) => (
          <Tappable
            key={id}
            {...markChosen(id === shownId)}
            onPress={() => onChoose(id)}
            hoveredStyle={atoms.softer}
            style={[styles.row, id === shownId && atoms.soft]}
          >
            <View style={atoms.words}>
              <AppText translate={false} numberOfLines={1} style={atoms.semibold}>
                {name}
              </AppText>
              {details ? (
                <AppText translate={false} muted variant="caption">
                  {details}
                </AppText>
              ) : null}
            </View>
            <AppText translate={false} style={styles.value}>
              {value}
            </AppText>
          </Tappable>
        ))}
        <View style={[styles.row, styles.total]}>
          <AppText style={[atoms.fill, atoms.bold]}>All branches</AppText>
          <AppText translate={false} style={styles.value}>
            {total}
          </AppText>
        </View>
      </View>
    </DetailsDialog>
  );
}

/** How today's sales of a branch were paid. */
export function PaymentSums({ sales, onClose }: { sales: SalesReport; onClose: () => void }) {
  return (
    <DetailsDialog title="Total sales breakdown" subtitle="However it was paid" onClose={onClose}>
      <View>
        {PAYMENT_ROWS.map(({ key, label }) => (
          <View key={key} style={styles.row}>
            <AppText style={[atoms.fill, sales.salesByMethod[key] === 0 && atoms.muted]}>{label}</AppText>
            <AppText
              translate={false}
              style={[styles.value, sales.salesByMethod[key] === 0 && [atoms.muted, styles.none]]}
            >
              {formatPeso(sales.salesByMethod[key])}
            </AppText>
          </View>
        ))}
        {sales.refundAmount > 0 ? (
          <View style={styles.row}>
            <AppText style={atoms.fill}>Less refunds</AppText>
            <AppText translate={false} style={styles.value}>
              {formatPeso(-sales.refundAmount)}
            </AppText>
          </View>
        ) : null}
        <View style={[styles.row, styles.total]}>
          <AppText style={[atoms.fill, atoms.bold]}>Total</AppText>
          <AppText translate={false} style={styles.value}>
            {formatPeso(sales.netSales)}
          </AppText>
        </View>
      </View>
    </DetailsDialog>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 44,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.sm,
  },
  value: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  none: { fontWeight: fontWeight.regular },
  total: { marginTop: spacing.xs, borderTopWidth: 1, borderTopColor: colors.border, borderRadius: 0 },
});
