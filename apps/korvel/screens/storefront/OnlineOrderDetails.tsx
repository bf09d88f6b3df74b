import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { nextSteps, onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { acceptOrder } from './acceptOrder';
import { CourierForm } from './CourierForm';
import { type OrderStep, OrderTotal, ShopOrderFrame, type ShopOrderProps, Sum } from './ShopOrderFrame';
import { WAYS } from './shopWords';

const COURIER_STEPS = new Set(['packed', 'awaiting_courier', 'out_for_delivery']);

/** There is no bill of it at the till, or nobody owes it. */
const UNPAYABLE = new Set(['pending_store_approval', 'rejected', 'cancelled', 'refunded']);

/** An order of a customer, from its approval to its handing over. */
export function OnlineOrderDetails({ branch, id, isBeside, onClose }: ShopOrderProps) {
  const say = useVisibleText();
  const { vertical } = useBusinessWorkspace();
  const mayCharge = useCan('pos.use');
  const { value } = useLoaded({
    of: { ...branch, id },
    domains: ['online_store'],
    load: () => onlineStoreService.order(branch, id),
  });
  if (!value) return null;
  const { order, lines, courier } = value;
  const isWaiting = order.status === 'pending_store_approval';
  const isPaid = order.paymentStatus === 'paid';
  const steps: OrderStep[] = isWaiting
    ? [{ status: 'confirmed', label: 'Accept order', take: () => acceptOrder(branch, id) }]
    : nextSteps(order).map((status) => ({
        status,
        take: () => onlineStoreService.updateOrderStatus(branch, id, status),
      }));
  return (
    <ShopOrderFrame
      shopName="Korvel Online"
      title={order.orderNumber}
      order={order}
      courier={courier}
      way={say(WAYS[order.fulfilmentMethod])}
      payment={say(order.paymentMethod === 'cod' ? 'Cash' : 'GCash or Maya')}
      chip={
        order.status === 'refunded' ? null : (
          <KitStatusChip label={isPaid ? 'Paid' : 'Unpaid'} tone={isPaid ? 'success' : 'neutral'} />
        )
      }
      sums={
        <>
          {lines.map((line) => (
            <Sum
              key={line.id}
              label={[
                `${line.quantity} × ${line.productName}`,
                ...(line.givenBack ? [say(fillText('{count} given back', { count: line.givenBack }))] : []),
              ].join(' · ')}
              amount={line.lineTotal}
              isOwnWord
            />
          ))}
          <OrderTotal of={order} />
          {order.givenBack ? <Sum label="Given back" amount={-order.givenBack} /> : null}
        </>
      }
      steps={steps}
      reject={isWaiting ? () => onlineStoreService.decideOrder(branch, id, 'reject') : undefined}
      isBeside={isBeside}
      onClose={onClose}
    >
      {isWaiting || isPaid || UNPAYABLE.has(order.status) ? null : (
        <AppText muted>
          {fillText('To cancel it, open “{list}” at the till and tap it there: “{button}” is under ⋮.', {
            list: say(vertical.food ? 'Open bills' : 'Parked sales'),
            button: say('Void order'),
          })}
        </AppText>
      )}
      {isPaid || UNPAYABLE.has(order.status) || !mayCharge ? null : (
        <KitButton
          tone="secondary"
          label="Take the payment at the till"
          onPress={() => {
            // On a phone the details would lie over the till.
            onClose();
            void pushRoute(`/korvel/pos?operationalOrderId=${id}`);
          }}
        />
      )}
      {order.fulfilmentMethod === 'courier' && COURIER_STEPS.has(order.status) ? (
        <CourierForm
          booked={courier}
          usualFee={order.deliveryFee}
          book={(booking) => onlineStoreService.bookManualCourier(branch, id, booking)}
        />
      ) : null}
    </ShopOrderFrame>
  );
}
