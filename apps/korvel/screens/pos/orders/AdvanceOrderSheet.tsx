import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { useSaleCustomer } from '@/apps/korvel/screens/pos/cart/useSaleCustomer';
import { AdvanceOrderPanel } from '@/apps/korvel/screens/pos/orders/AdvanceOrderPanel';
import type { useCounterSale } from '@/apps/korvel/screens/pos/useCounterSale';
import type { useDiscountGate } from '@/apps/korvel/screens/pos/useDiscountGate';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { HeldSalesPanel, type WaitingSale } from './HeldSalesPanel';
import type { AdvanceOrders } from './useAdvanceOrders';

interface AdvanceOrderSheetProps {
  cart: PosCart;
  scope: BranchScope;
  vertical: BusinessVerticalId;
  advance: AdvanceOrders;
  counter: ReturnType<typeof useCounterSale>;
  onPayDeposit: () => void;
  onClose: () => void;
}

/** The cart becomes an order for another day, or takes the place of one. */
export function AdvanceOrderSheet(props: AdvanceOrderSheetProps) {
  const { cart, scope, vertical, advance, counter, onPayDeposit, onClose } = props;
  const sale = usePosLocalState(cart);
  const { customer, attach } = useSaleCustomer(cart, sale);
  const isRevision = sale.activeAdvanceOrderId !== undefined;
  return (
    <AdvanceOrderPanel
      vertical={vertical}
      total={sale.due}
      schedule={advance.schedule}
      onEnter={advance.enter}
      hasCustomer={customer !== undefined}
      isRevision={isRevision}
      busy={counter.isCompleting}
      onReady={async (details) => {
        if (isRevision) {
          if (await advance.saveChange(details)) onClose();
          return;
        }
        advance.take(details);
        if (details.depositAmount > 0) onPayDeposit();
        else counter.complete({ payments: [], tendered: 0 });
      }}
      onClose={onClose}
    >
      {counter.error ? <UserFacingErrorCard {...counter.error} onDismiss={counter.dismissError} /> : null}
      <CustomerPickerSection selected={customer} total={sale.due} onSelect={attach} {...scope} />
    </AdvanceOrderPanel>
  );
}

const readyTime = new Intl.DateTimeFormat('en-PH', {
  timeZone: 'Asia/Manila',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

const ofOrder = (order: AdvanceOrder): WaitingSale => ({
  id: order.id,
  orderNumber: order.orderNumber,
  customerName: order.customerName,
  note: order.deliveryAddress,
  names: order.lines.map(({ name }) => name),
  time: readyTime.format(new Date(order.readyAt)),
  total: order.balanceDue,
});

interface AdvanceOrderListProps {
  advance: AdvanceOrders;
  gate: ReturnType<typeof useDiscountGate>;
  /** What is in the cart already has a place of its own now. */
  makeRoom: () => Promise<boolean>;
  onTaken: (next: 'cart' | 'payment') => void;
  onClose: () => void;
}

/** Those that wait for their day, the next one first. */
export function AdvanceOrderList({ advance, gate, makeRoom, onTaken, onClose }: AdvanceOrderListProps) {
  const orderOf = ({ id }: WaitingSale) => advance.orders.find((order) => order.id === id);
  async function open(sale: WaitingSale, next: 'cart' | 'payment') {
    const order = orderOf(sale);
    if (!order || !(await makeRoom())) return;
    // What the kitchen has is a bill: dishes are added to it.
    if (next === 'cart' && order.status === 'pending') advance.change(order);
    else advance.handOver(order);
    onTaken(next);
  }
  return (
    <HeldSalesPanel
      title="Advance Orders"
      emptyTitle="No advance orders"
      emptyAction={{
        label: 'Take an advance order',
        onPress() {
          advance.setOn(true);
          onClose();
        },
      }}
      actions={{ resume: 'Edit order', pay: 'Hand over' }}
      sales={advance.orders.map(ofOrder)}
      onResume={(sale) => open(sale, 'cart')}
      onPay={(sale) => open(sale, 'payment')}
      onVoid={async (sale, reason) => {
        const order = orderOf(sale);
        if (order && (await gate.requireOwnerPin('voids', { detail: order.orderNumber }))) {
          await advance.cancel(order, reason);
        }
      }}
      onClose={onClose}
    />
  );
}
