import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { DetailsFrame } from '@/apps/korvel/components/lists/DetailsFrame';
import { shortTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { call } from '@/apps/korvel/screens/riders/deliveryWords';
import { nextSteps, onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { CourierForm } from './CourierForm';
import { friendly, statusChip, WAYS } from './shopWords';

interface OnlineOrderDetailsProps {
  branch: BranchScope;
  id: string;
  isBeside: boolean;
  onClose: () => void;
}

const COURIER_STEPS = new Set(['packed', 'awaiting_courier', 'out_for_delivery']);

/** One order: who wants what, and what comes next. It changes while it is open, when the customer or a till does something. */
export function OnlineOrderDetails({ branch, id, isBeside, onClose }: OnlineOrderDetailsProps) {
  const say = useVisibleText();
  const { action, act } = useAction<string>(sayFailure('Korvel Online'));
  const { value } = useLoaded({
    of: { ...branch, id },
    domains: ['online_store'],
    load: () => onlineStoreService.order(branch, id),
  });
  if (!value) return null;
  const { order, lines, courier } = value;
  const isWaiting = order.status === 'pending_store_approval';
  const decide = (decision: 'approve' | 'reject') =>
    act(`order-${decision}`, () => onlineStoreService.decideOrder(branch, id, decision));
  const reject = async () => {
    const isSure = await confirm({
      title: 'Reject this order?',
      message: 'The customer is told, and its goods can be ordered by others again.',
      confirmLabel: 'Reject',
      destructive: true,
    });
    if (isSure) await decide('reject');
  };
  const button = (name: string, label: string, onPress: () => void, tone?: 'secondary' | 'danger') => (
    <KitButton
      key={name}
      label={label}
      tone={tone}
      busy={action === name}
      disabled={action !== null && action !== name}
      onPress={onPress}
      style={tone === 'secondary' && !isWaiting ? null : atoms.grow}
    />
  );
  const [next, ...later] = nextSteps(order);
  const mark = (status: NonNullable<typeof next>, tone?: 'secondary') =>
    button(
      `order-${status}`,
      fillText('Mark {status}', { status: say(friendly(status)) }),
      () => act(`order-${status}`, () => onlineStoreService.updateOrderStatus(branch, id, status)),
      tone,
    );
  return (
    <DetailsFrame
      title={order.orderNumber}
      subtitle={shortTimeText(order.submittedAt)}
      isBeside={isBeside}
      onClose={onClose}
      footer={
        isWaiting ? (
          <View style={atoms.row}>
            {button('order-reject', 'Reject', () => void reject(), 'secondary')}
            {button('order-approve', 'Approve order', () => decide('approve'))}
          </View>
        ) : next ? (
          <View style={atoms.row}>{mark(next)}</View>
        ) : undefined
      }
    >
      <View style={atoms.gapMd}>
        <View style={atoms.lineWrap}>
          <KitStatusChip {...statusChip(order.status)} />
          <KitStatusChip
            label={order.paymentStatus === 'paid' ? 'Paid' : 'Unpaid'}
            tone={order.paymentStatus === 'paid' ? 'success' : 'neutral'}
          />
        </View>
        <FactList
          facts={[
            ['Customer', order.customerName],
            ['Phone', order.customerPhone],
            ['E-mail', order.customerEmail],
            ['How', say(WAYS[order.fulfilmentMethod])],
            ['Address', order.deliveryAddress],
            ['Note', order.deliveryNotes],
            ['Payment', say(order.paymentMethod === 'cod' ? 'Cash' : 'GCash or Maya')],
          ]}
        />
        <View style={atoms.row}>
          <KitButton
            compact
            tone="secondary"
            label="Call customer"
            onPress={() => call(order.customerPhone)}
          />
        </View>
        <View style={styles.lines}>
          {lines.map((line) => (
            <Sum
              key={line.id}
              label={`${line.quantity} × ${line.productName}`}
              amount={line.lineTotal}
              isOwnWord
            />
          ))}
          {order.deliveryFee > 0 ? (
            <>
              <Sum label="Subtotal" amount={order.subtotal} />
              <Sum label="Delivery" amount={order.deliveryFee} />
            </>
          ) : null}
          <Sum label="Total" amount={order.total} isTotal />
        </View>
        {later.length > 0 ? (
          <View style={atoms.wrap}>{later.map((status) => mark(status, 'secondary'))}</View>
        ) : null}
        {courier ? (
          <AppText translate={false}>
            {[`${say('Courier')}: ${courier.courierName}`, courier.courierPhone, courier.trackingNumber]
              .filter(Boolean)
              .join(' · ')}
          </AppText>
        ) : null}
        {order.fulfilmentMethod === 'courier' && COURIER_STEPS.has(order.status) ? (
          <CourierForm
            key={order.id}
            booked={courier}
            usualFee={order.deliveryFee}
            book={(booking) => onlineStoreService.bookManualCourier(branch, id, booking)}
          />
        ) : null}
      </View>
    </DetailsFrame>
  );
}

interface SumProps {
  label: string;
  amount: number;
  /** A name of the shop's. */
  isOwnWord?: boolean;
  isTotal?: boolean;
}

export const Sum = ({ label, amount, isOwnWord = false, isTotal = false }: SumProps) => (
  <View style={styles.sum}>
    <AppText translate={!isOwnWord} style={[atoms.fill, isTotal && atoms.bold]}>
      {label}
    </AppText>
    <AppText translate={false} style={[styles.amount, isTotal && atoms.bold]}>
      {formatPeso(amount)}
    </AppText>
  </View>
);

const styles = StyleSheet.create({
  lines: {
    gap: spacing.sm,
    paddingVertical: spacing.md,
    borderTopWidth: 1,
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  sum: { flexDirection: 'row', gap: spacing.md },
  amount: { fontVariant: ['tabular-nums'] },
});
