import { StyleSheet, View } from 'react-native';
import type { ReceivedPayment } from '@/apps/korvel/services/orders/orderPayments';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { PaymentRows } from './PaymentRows';

interface PaidSoFarProps {
  /** Says where the order is on its way. */
  chip: KitStatusChipProps;
  order: { total: number; amountPaid: number; balanceDue: number; overpaid: number; returnedWorth?: number };
  payments: readonly ReceivedPayment[];
  /** A receipt opens: the dialog that shows this would lie over it. */
  onLeave: () => void;
}

/**
 * Shows what is left to pay, large; how it came to that, and what has to go back where more was paid than is
 * owed.
 */
export function PaidSoFar({ chip, order, payments, onLeave }: PaidSoFarProps) {
  const { amountPaid, balanceDue, overpaid, returnedWorth = 0 } = order;
  const total = roundMoney(order.total - returnedWorth);
  // Nothing of it is owed, and a deposit is there all the same.
  const isCalledOff = total === 0;
  const waiting = payments.filter(
    ({ check }) => check?.status === 'pending' || check?.status === 'deposited',
  );
  const inChecks = roundMoney(waiting.reduce((sum, { amount }) => sum + amount, 0));
  return (
    <View style={atoms.gapSm}>
      <View style={styles.sums}>
        <View style={atoms.fill}>
          <AppText muted>{isCalledOff ? 'Paid' : balanceDue > 0 ? 'Balance due' : 'Paid in full'}</AppText>
          <AppText translate={false} style={[styles.figure, balanceDue > 0 && styles.owed]}>
            {formatPeso(isCalledOff ? amountPaid : balanceDue > 0 ? balanceDue : total)}
          </AppText>
          {isCalledOff ? null : (
            <AppText muted>
              {fillText('{paid} of {total} paid', { paid: formatPeso(amountPaid), total: formatPeso(total) })}
            </AppText>
          )}
          {inChecks > 0 ? (
            <AppText muted>
              {fillText('{amount} of it is in checks that have yet to clear.', {
                amount: formatPeso(inChecks),
              })}
            </AppText>
          ) : null}
          {returnedWorth > 0 ? (
            <AppText muted>
              {fillText('{amount} came off for what was returned', { amount: formatPeso(returnedWorth) })}
            </AppText>
          ) : null}
        </View>
        <KitStatusChip {...chip} />
      </View>
      {overpaid > 0 ? (
        <AppText style={styles.back}>
          {fillText(
            '{amount} more was paid than is owed. Give it back by voiding a receipt, or refund that much of one.',
            {
              amount: formatPeso(overpaid),
            },
          )}
        </AppText>
      ) : null}
      <PaymentRows payments={payments} onLeave={onLeave} />
    </View>
  );
}

const styles = StyleSheet.create({
  sums: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.md },
  figure: { fontSize: 28, lineHeight: 34, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  owed: { color: colors.danger },
  back: { color: colors.warning, fontWeight: fontWeight.semibold },
});
