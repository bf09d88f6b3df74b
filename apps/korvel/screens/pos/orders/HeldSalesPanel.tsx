import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import type { TransactionDraft } from '@/apps/korvel/offline/pos/records';
import { ReasonPanel } from '@/apps/korvel/screens/pos/ReasonPanel';
import { isOnPhilippineBusinessDate, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState, type KitEmptyStateProps } from '@/ui/kit/KitEmptyState';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** Parked at whatever till of the branch. */
export interface WaitingSale
  extends Partial<Pick<TransactionDraft, 'customerName' | 'tableLabel' | 'orderNumber' | 'note'>> {
  id: string;
  createdAt?: string;
  /** Other than when it was made. */
  time?: string;
  total: number;
  names: readonly string[];
  /** What the kitchen is doing with it. */
  status?: string;
}

export interface HeldSalesPanelProps {
  title?: string;
  emptyTitle?: string;
  /** How the first one is made. */
  emptyAction?: KitEmptyStateProps['action'];
  actions?: { resume: string; pay: string };
  sales: readonly WaitingSale[];
  onResume: (sale: WaitingSale) => void;
  onPay: (sale: WaitingSale) => void;
  onVoid: (sale: WaitingSale, reason: string) => Promise<unknown>;
  onClose: () => void;
}

/** What was put aside: to go on with, to be paid, or to be given up with a reason. */
export function HeldSalesPanel(props: HeldSalesPanelProps) {
  const { title = 'Parked sales', emptyTitle = 'Nothing is parked', sales } = props;
  const { onResume, onPay, onVoid, onClose, actions = USUAL_ACTIONS } = props;
  const [voiding, setVoiding] = useState<WaitingSale>();
  if (voiding) {
    return (
      <ReasonPanel
        title="Void parked sale"
        subtitle={voiding.orderNumber}
        confirmLabel={fillText('Void {amount}', { amount: formatPeso(voiding.total) })}
        onConfirm={async (reason) => {
          await onVoid(voiding, reason);
          setVoiding(undefined);
        }}
        onClose={() => setVoiding(undefined)}
      />
    );
  }
  return (
    <PanelFrame title={title} onClose={onClose}>
      {sales.length === 0 ? <KitEmptyState title={emptyTitle} action={props.emptyAction} /> : null}
      {sales.map((sale) => (
        <HeldSale
          key={sale.id}
          sale={sale}
          actions={actions}
          onResume={() => onResume(sale)}
          onPay={() => onPay(sale)}
          onVoid={() => setVoiding(sale)}
        />
      ))}
    </PanelFrame>
  );
}

const USUAL_ACTIONS = { resume: 'Continue', pay: 'Pay' };

/** A bag of laundry waits for days. */
function waitingSince(createdAt?: string): string {
  if (!createdAt) return '';
  const [day, time] = saleTimeText(createdAt);
  return isOnPhilippineBusinessDate(createdAt, philippineBusinessDate()) ? time : `${day}, ${time}`;
}

interface HeldSaleProps {
  sale: WaitingSale;
  actions: { resume: string; pay: string };
  onResume: () => void;
  onPay: () => void;
  onVoid: () => void;
}

function HeldSale({ sale, actions, onResume, onPay, onVoid }: HeldSaleProps) {
  const { customerName, tableLabel, orderNumber, note, names, total, createdAt, status } = sale;
  const time = sale.time ?? waitingSince(createdAt);
  return (
    <View style={styles.sale}>
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <AppText translate={false} numberOfLines={1} style={atoms.bold}>
            {[tableLabel, customerName].filter(Boolean).join(' · ') || orderNumber}
          </AppText>
          {status ? (
            <AppText variant="caption" style={styles.status}>
              {status}
            </AppText>
          ) : null}
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {[time, note, names.join(', ')].filter(Boolean).join(' · ')}
          </AppText>
        </View>
        <AppText translate={false} style={styles.total}>
          {formatPeso(total)}
        </AppText>
      </View>
      <View style={atoms.row}>
        <KitButton compact tone="quiet" label="Void" accent={colors.danger} onPress={onVoid} />
        <KitButton compact tone="secondary" label={actions.resume} onPress={onResume} style={atoms.grow} />
        <KitButton compact label={actions.pay} onPress={onPay} style={atoms.grow} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sale: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  status: { color: colors.brandDark, fontWeight: fontWeight.semibold },
  total: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
