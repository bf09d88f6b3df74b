import { StyleSheet, View } from 'react-native';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import type { SalesReport } from '@/apps/korvel/services/reports/salesReport';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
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
  subtitle: string;
  /** Below the sums. */
  note?: string;
  /** Said while there is nothing to add up. */
  empty?: { title: string; subtitle: string };
  /** Absent: the last answer holds. */
  problem?: string;
  isBusy: boolean;
  onRefresh: () => void;
  /** The branch that the screen shows. */
  shownId: string;
  onChoose: (id: string) => void;
  onClose: () => void;
}

/** One number, branch by branch. A tap on one shows that branch. */
export function BranchSums(props: BranchSumsProps) {
  const { title, subtitle, total, note, empty, problem, branches, shownId, onChoose, onClose } = props;
  return (
    <DetailsDialog title={title} subtitle={subtitle} onClose={onClose}>
      {problem ? (
        <AppText role="status" style={styles.problem}>
          {problem}
        </AppText>
      ) : null}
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
      {empty ? (
        <View>
          <AppText style={atoms.semibold}>{empty.title}</AppText>
          <AppText muted>{empty.subtitle}</AppText>
        </View>
      ) : null}
      {note ? <AppText muted>{note}</AppText> : null}
      <KitButton tone="secondary" label="Refresh breakdown" busy={props.isBusy} onPress={props.onRefresh} />
    </DetailsDialog>
  );
}

/** How today's sales of a branch were paid. */
export function PaymentSums({ sales, onClose }: { sales: SalesReport; onClose: () => void }) {
  return (
    <DetailsDialog
      title="Total sales breakdown"
      subtitle="Completed sales across cash, digital payments, credit, and other tenders."
      onClose={onClose}
    >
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
      <AppText muted>Expected Cash remains separate and includes physical cash only.</AppText>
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
  problem: { padding: spacing.md, borderRadius: radii.md, backgroundColor: '#FFF3E4', color: '#9A5200' },
  total: { marginTop: spacing.xs, borderTopWidth: 1, borderTopColor: colors.border, borderRadius: 0 },
});
