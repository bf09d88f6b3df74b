import CheckCheck from 'lucide-react-native/icons/check-check';
import Eye from 'lucide-react-native/icons/eye';
import PackageCheck from 'lucide-react-native/icons/package-check';
import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type {
  CustomerAllocation,
  PurchaseOrder,
  PurchaseOrderItem,
} from '@/apps/korvel/offline/purchasing/records';
import { quantityText } from '@/apps/korvel/screens/purchasing/orders/orderLook';
import { costText } from '@/apps/korvel/services/purchasing/documents/paperWords';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { showDialog } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface OrderLineProps {
  po: PurchaseOrder;
  item: PurchaseOrderItem;
  /** Promises, receives and hands over. */
  mayManage: boolean;
  onAllocate: () => void;
  onOpenOrder: (allocation: CustomerAllocation) => void;
}

/** A line of the order: how much of it is here, and for whom. */
export function OrderLine({ po, item, mayManage, onAllocate, onOpenOrder }: OrderLineProps) {
  const { productName, orderedQty, receivedQty = 0, unit, unitCost, customerAllocations = [] } = item;
  const share = orderedQty > 0 ? Math.min(1, receivedQty / orderedQty) : 0;
  const isComplete = share >= 1;
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  const amount = (
    <AppText translate={false} style={styles.amount}>
      {costText(unitCost === null ? null : orderedQty * unitCost)}
    </AppText>
  );
  const allocate =
    po.status === 'cancelled' || !mayManage ? null : (
      <KitButton
        compact
        tone="quiet"
        label="Allocate"
        icon={<Plus size={16} color={colors.brand} />}
        accessibilityLabel={fillText('Allocate customer for {product}', { product: productName })}
        onPress={onAllocate}
        style={styles.allocate}
      />
    );
  return (
    <View style={styles.line}>
      <View style={[styles.head, isNarrow && styles.headNarrow]}>
        <View style={styles.title}>
          <AppText translate={false} style={styles.name}>
            {productName}
          </AppText>
          {isNarrow ? amount : null}
        </View>
        <View style={styles.progress}>
          <View style={styles.track}>
            <View
              style={[
                styles.bar,
                { width: `${share * 100}%`, backgroundColor: isComplete ? '#2F9E5B' : '#E88B3C' },
              ]}
            />
          </View>
          <AppText numberOfLines={1} style={[styles.state, { color: isComplete ? '#0B7A43' : '#8A4B00' }]}>
            {fillText('{received} of {ordered} {unit} received', {
              ...{ received: quantityText(receivedQty), ordered: quantityText(orderedQty), unit },
            })}
          </AppText>
          {isNarrow ? allocate : null}
        </View>
      </View>
      {isNarrow ? null : (
        <View style={styles.beside}>
          {allocate}
          {amount}
        </View>
      )}
      {customerAllocations.map((allocation) => (
        <Allocation
          key={`${allocation.id}:${po.updatedAt}`}
          po={po}
          item={item}
          mayManage={mayManage}
          allocation={allocation}
          onOpenOrder={() => onOpenOrder(allocation)}
        />
      ))}
    </View>
  );
}

interface AllocationProps extends Pick<OrderLineProps, 'po' | 'item' | 'mayManage'> {
  allocation: CustomerAllocation;
  onOpenOrder: () => void;
}

const ask = (title: string, message: string, confirmLabel: string, isDanger = false) =>
  showDialog({
    title,
    message,
    choices: [
      { label: 'Keep current', value: false, style: 'cancel' },
      { label: confirmLabel, value: true, style: isDanger ? 'destructive' : 'default' },
    ],
    dismissValue: false,
  });

/** What a customer gets of the line: first it comes to the store, then it goes to them. */
function Allocation({ po, item, mayManage, allocation, onOpenOrder }: AllocationProps) {
  const {
    id,
    customerName: customer,
    quantity,
    receivedQuantity,
    releasedQuantity = 0,
    labelColor,
  } = allocation;
  const { orderId, orderNumber } = allocation;
  const { unit } = item;
  const [typed, setTyped] = useState(String(quantity));
  const { action, act } = useAction<'received' | 'delivered'>(sayFailure('Error'));
  const ref = { purchaseOrderId: po.id, itemId: item.id, allocationId: id };
  const isReceived = receivedQuantity > 0;
  const isDelivered = releasedQuantity > 0;
  const deliverable = Math.max(0, receivedQuantity - releasedQuantity);

  async function toggleReceived() {
    if (isReceived) {
      const message =
        'Return {quantity} {unit} for {customer} to unreceived status. Inventory will be corrected.';
      const values = { quantity: quantityText(receivedQuantity), unit, customer };
      if (await ask('Undo received confirmation?', fillText(message, values), 'Undo received', true)) {
        await purchaseOrderService.undoCustomerAllocationReceipt(ref);
      }
      return;
    }
    const total = readAmount(typed);
    const values = { quantity: Number.isFinite(total) ? quantityText(total) : typed, unit, customer };
    const message = fillText('Mark {quantity} {unit} as received for {customer}?', values);
    if (await ask('Confirm items received?', message, 'Confirm received')) {
      await purchaseOrderService.receiveCustomerAllocation({ ...ref, quantity: total });
    }
  }

  async function toggleDelivered() {
    if (isDelivered) {
      const values = { quantity: quantityText(releasedQuantity), unit, customer };
      const message = fillText("Mark {customer}'s {quantity} {unit} as not delivered?", values);
      if (await ask('Undo delivered confirmation?', message, 'Undo delivered', true)) {
        await purchaseOrderService.undoCustomerAllocationDelivery(ref);
      }
      return;
    }
    const values = { quantity: quantityText(deliverable), unit, customer };
    const message = fillText('Mark {quantity} {unit} as delivered to {customer}?', values);
    if (await ask('Confirm customer delivery?', message, 'Confirm delivered')) {
      await purchaseOrderService.releaseCustomerAllocation({ ...ref, quantity: deliverable });
    }
  }

  const about = { customer };
  return (
    <View style={[styles.allocation, { borderLeftColor: labelColor, backgroundColor: `${labelColor}22` }]}>
      <View style={styles.who}>
        <AppText translate={false} style={atoms.semibold}>
          {customer}
        </AppText>
        <AppText style={styles.small}>
          {fillText('received {received}/{quantity} · delivered {released}/{quantity} {unit}', {
            ...{ received: quantityText(receivedQuantity), released: quantityText(releasedQuantity) },
            ...{ quantity: quantityText(quantity), unit },
          })}
        </AppText>
      </View>
      <View style={atoms.line}>
        {orderId || orderNumber ? (
          <KitButton
            compact
            tone="quiet"
            label={orderNumber || 'Order'}
            icon={<Eye size={16} color={colors.brand} />}
            accessibilityLabel={fillText('Open linked order item {number} for {product}', {
              ...{ number: orderNumber || 'details', product: item.productName },
            })}
            onPress={onOpenOrder}
          />
        ) : null}
        {isReceived ? null : (
          <View style={styles.quantity}>
            <TextField
              aria-label={fillText('Received quantity for {customer}', about)}
              value={typed}
              onChangeText={setTyped}
              inputMode="decimal"
              selectTextOnFocus
            />
          </View>
        )}
        <Check
          name={fillText(
            isReceived ? 'Undo {customer} allocation received' : 'Confirm {customer} allocation received',
            about,
          )}
          isDone={isReceived}
          isDisabled={action !== null || !mayManage}
          onPress={() => act('received', toggleReceived)}
          icon={PackageCheck}
        />
        <Check
          name={fillText(
            isDelivered ? 'Undo {customer} allocation delivered' : 'Confirm {customer} allocation delivered',
            about,
          )}
          isDone={isDelivered}
          isDisabled={action !== null || !mayManage || (!isDelivered && deliverable <= 0)}
          onPress={() => act('delivered', toggleDelivered)}
          icon={CheckCheck}
        />
      </View>
    </View>
  );
}

interface CheckProps {
  name: string;
  isDone: boolean;
  isDisabled: boolean;
  onPress: () => void;
  icon: typeof CheckCheck;
}

const Check = ({ name, isDone, isDisabled, onPress, icon: Icon }: CheckProps) => (
  <Tappable
    role="checkbox"
    aria-checked={isDone}
    aria-label={name}
    disabled={isDisabled}
    onPress={onPress}
    style={[styles.check, isDone && styles.done, isDisabled && styles.disabled]}
  >
    <Icon size={20} color={isDone ? colors.textOnBrand : colors.text} />
  </Tappable>
);

const styles = StyleSheet.create({
  line: {
    gap: spacing.sm,
    paddingVertical: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  head: { gap: 6, paddingRight: 250 },
  headNarrow: { paddingRight: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  progress: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, minHeight: 24 },
  beside: {
    position: 'absolute',
    top: spacing.md,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
  },
  allocate: { paddingHorizontal: spacing.sm },
  name: { flex: 1, minWidth: 0, fontSize: 14, fontWeight: fontWeight.semibold },
  track: {
    flex: 1,
    maxWidth: 190,
    height: 8,
    borderRadius: radii.pill,
    backgroundColor: '#E6EEEC',
    overflow: 'hidden',
  },
  bar: { height: 8, borderRadius: radii.pill },
  state: { flexGrow: 1, flexShrink: 1, fontSize: 12, fontWeight: fontWeight.semibold },
  amount: {
    minWidth: 96,
    textAlign: 'right',
    fontSize: 15,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  allocation: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.sm,
    paddingVertical: spacing.sm,
    paddingHorizontal: spacing.md,
    borderLeftWidth: 5,
    borderRadius: radii.sm,
  },
  who: { flexGrow: 1, flexShrink: 1, flexBasis: 170, minWidth: 0 },
  small: { fontSize: 12 },
  quantity: { width: 84 },
  check: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  done: { backgroundColor: colors.brand, borderColor: colors.brand },
  disabled: { opacity: 0.4 },
});
