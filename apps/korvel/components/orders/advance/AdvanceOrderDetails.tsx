import { useState } from 'react';
import { View } from 'react-native';
import { HandedOut } from '@/apps/korvel/components/hardware/HandedOut';
import { instantText } from '@/apps/korvel/components/orders/eventText';
import { OrderedGoods } from '@/apps/korvel/components/orders/OrderedGoods';
import { OrderPaperButtons } from '@/apps/korvel/components/orders/OrderPaperButtons';
import { OrderPaymentDialog } from '@/apps/korvel/components/orders/OrderPaymentDialog';
import { PaidSoFar } from '@/apps/korvel/components/orders/PaidSoFar';
import { VoidOrderDialog } from '@/apps/korvel/components/orders/VoidOrderDialog';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import {
  isFulfilledByRelease,
  updateHardwareFulfillment,
} from '@/apps/korvel/services/orders/advanceOrderFulfillment';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import {
  advanceOrderDocumentOf,
  printAdvanceOrderThermal,
  shareAdvanceOrderDocument,
} from '@/apps/korvel/services/orders/papers/advanceOrderPapers';
import { preparationTicketService } from '@/apps/korvel/services/orders/preparationTickets';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { clockText, comingDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { FactList } from '@/ui/lists/FactList';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { AdvanceOrderEditor } from './AdvanceOrderEditor';
import { advanceChipOf } from './advanceChips';
import { ReleaseDialog } from './ReleaseDialog';

export interface AdvanceOrderDetailsProps {
  orderId: string;
  branch: BranchScope;
  /** The customer is here: the till charges what is left, and the goods leave with it. */
  onHandOver: (order: AdvanceOrder) => void;
  onClose: () => void;
}

type Opened = 'edit' | 'pay' | 'void' | 'picked_up' | 'out_for_delivery' | 'delivered';

/** One order for another day: when it is wanted, what is left to pay, and its next step. */
export function AdvanceOrderDetails({ orderId, branch, onHandOver, onClose }: AdvanceOrderDetailsProps) {
  const ref = { ...branch, orderId };
  const [open, setOpen] = useState<Opened>();
  const { value } = useLoaded({
    of: ref,
    domains: ['operations'],
    load: async () => ({ order: await advanceOrderService.get(branch, orderId) }),
  });
  const order = value?.order;
  if (!order) {
    return (
      <KeyboardSafeFormModal visible title="Advance Orders" onClose={onClose}>
        {value ? <AppText muted>This advance order is no longer available.</AppText> : <LoadingSpinner />}
      </KeyboardSafeFormModal>
    );
  }
  const { orderNumber, customerName, isOpen, balanceDue, readyAt, released } = order;
  const close = () => setOpen(undefined);
  const isReleased = Object.values(released).some((quantity) => quantity > 0);
  const isDelivery = order.fulfillmentType === 'delivery';
  return (
    <>
      <KeyboardSafeFormModal
        visible
        title={customerName}
        asTyped="title"
        subtitle={`${orderNumber} · ${comingDayText(order.readyDate)} · ${clockText(readyAt.slice(11, 16))}`}
        maxWidth={650}
        preferredHeight={840}
        onClose={onClose}
        footer={
          isOpen ? (
            <View style={atoms.row}>
              <KitButton
                tone="secondary"
                label="Add Payment"
                disabled={balanceDue <= 0}
                onPress={() => setOpen('pay')}
                style={atoms.grow}
              />
              <NextStep
                order={order}
                onOpen={setOpen}
                onHandOver={() => {
                  // This dialog would lie over the till.
                  onClose();
                  onHandOver(order);
                }}
              />
            </View>
          ) : null
        }
      >
        <View style={atoms.gapLg}>
          <PaidSoFar chip={advanceChipOf(order)} order={order} payments={order.payments} onLeave={onClose} />
          <OrderPaperButtons
            branch={branch}
            document={() => advanceOrderDocumentOf(order)}
            share={() => shareAdvanceOrderDocument(order)}
            slip={(columns) => printAdvanceOrderThermal(order, columns)}
          />
          <OrderedGoods order={order} />
          {isFulfilledByRelease(order) ? <HandedOut order={order} /> : null}
          <FactList
            facts={[
              [
                isDelivery ? 'Delivery' : 'Pickup',
                `${comingDayText(order.readyDate)} · ${clockText(readyAt.slice(11, 16))}`,
              ],
              ['Address', order.deliveryAddress],
              ['Phone', order.customerPhone],
              ['Received by', order.receivedBy],
              ['Notes', order.note],
            ]}
          />
          {isOpen ? <Acts order={order} branch={branch} onOpen={setOpen} mayChange={!isReleased} /> : null}
          {order.revisions.map(({ id, changedAt, reason }) => (
            <AppText key={id} translate="dates" muted variant="caption">
              {[instantText(changedAt), reason].join(' · ')}
            </AppText>
          ))}
        </View>
      </KeyboardSafeFormModal>
      {open === 'edit' ? <AdvanceOrderEditor order={order} branch={branch} onClose={close} /> : null}
      {open === 'pay' ? (
        <OrderPaymentDialog
          title={fillText('Advance Order Payment · {number}', { number: orderNumber })}
          order={order}
          onClose={close}
        />
      ) : null}
      {open === 'void' ? (
        <VoidOrderDialog
          title="Void advance order"
          branch={branch}
          number={orderNumber}
          paid={order.paidAmount}
          onVoid={(reason, by) => advanceOrderService.cancel(branch, orderId, reason, by)}
          onClose={close}
        />
      ) : null}
      {open === 'picked_up' || open === 'out_for_delivery' || open === 'delivered' ? (
        <ReleaseDialog
          order={order}
          status={open}
          release={(details) => updateHardwareFulfillment(ref, open, details)}
          onClose={close}
        />
      ) : null}
    </>
  );
}

const sayWhy = (failure: unknown) =>
  notify('This was not done', failure instanceof Error ? failure.message : undefined);

/** The act that is due: goods on account leave by themselves, everything else over the counter. */
function NextStep({
  order,
  onOpen,
  onHandOver,
}: {
  order: AdvanceOrder;
  onOpen: (what: Opened) => void;
  onHandOver: () => void;
}) {
  const { action, act } = useAction<'ready'>(sayWhy);
  const { businessId, branchId, id: orderId, fulfillment, fulfillmentType } = order;
  if (!isFulfilledByRelease(order)) {
    return <KitButton label="Hand over" onPress={onHandOver} style={atoms.grow} />;
  }
  if (fulfillment === 'pending') {
    return (
      <KitButton
        label="Mark ready"
        busy={action !== null}
        onPress={() =>
          act('ready', () => updateHardwareFulfillment({ businessId, branchId, orderId }, 'ready'))
        }
        style={atoms.grow}
      />
    );
  }
  if (fulfillment === 'out_for_delivery') {
    return <KitButton label="Delivered" onPress={() => onOpen('delivered')} style={atoms.grow} />;
  }
  // An order that is past "ready" is with the customer, and something is still owed.
  if (fulfillment !== 'ready') return null;
  return fulfillmentType === 'delivery' ? (
    <KitButton label="Send for delivery" onPress={() => onOpen('out_for_delivery')} style={atoms.grow} />
  ) : (
    <KitButton label="Hand over goods" onPress={() => onOpen('picked_up')} style={atoms.grow} />
  );
}

interface ActsProps {
  order: AdvanceOrder;
  branch: BranchScope;
  /** Goods that have left are no longer up for discussion. */
  mayChange: boolean;
  onOpen: (what: Opened) => void;
}

function Acts({ order, branch, mayChange, onOpen }: ActsProps) {
  const { action, act } = useAction<'send' | 'status'>(sayWhy);
  const { id: orderId, status, vertical, kitchenDispatchError, kitchenPrepAt } = order;
  const ref = { ...branch, orderId };
  const isCooked = isFoodService(vertical);
  const isSent = order.lines.some(({ status: of }) => of !== 'draft' && of !== 'cancelled');
  const isWaiting = order.lines.some(({ status: of, station }) => of === 'draft' && station);
  return (
    <View style={atoms.gapSm}>
      {kitchenDispatchError ? (
        <UserFacingErrorCard
          kind="USER_ACTION_NEEDED"
          title="The kitchen was not told."
          message={kitchenDispatchError}
        />
      ) : isSent && isWaiting ? (
        <AppText muted>The kitchen has yet to hear of what is new.</AppText>
      ) : isCooked && !isSent && kitchenPrepAt ? (
        <AppText muted>
          {fillText('The kitchen gets it by itself: {time}', { time: instantText(kitchenPrepAt) })}
        </AppText>
      ) : null}
      <View style={atoms.wrap}>
        {mayChange ? (
          <KitButton tone="secondary" compact label="Edit order" onPress={() => onOpen('edit')} />
        ) : null}
        {isCooked ? (
          <KitButton
            tone="secondary"
            compact
            label={isSent && !isWaiting ? 'Send again' : 'Send to kitchen'}
            busy={action === 'send'}
            onPress={() => act('send', () => preparationTicketService.republishToPreparation(ref))}
          />
        ) : isFulfilledByRelease(order) ? null : (
          <KitButton
            tone="secondary"
            compact
            label={status === 'ready' ? 'Not ready yet' : 'Mark ready'}
            busy={action === 'status'}
            onPress={() =>
              act('status', () =>
                advanceOrderService.setStatus(ref, status === 'ready' ? 'pending' : 'ready'),
              )
            }
          />
        )}
        {mayChange ? (
          <KitButton
            tone="quiet"
            accent={colors.danger}
            compact
            label="Void order"
            onPress={() => onOpen('void')}
          />
        ) : null}
      </View>
    </View>
  );
}
