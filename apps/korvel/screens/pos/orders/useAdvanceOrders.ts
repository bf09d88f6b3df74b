import { useLocalSearchParams, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { loadTillWork } from '@/apps/korvel/components/pos/loadTillWork';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { supportsAdvanceOrders } from '@/apps/korvel/services/editions/businessVerticals';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import {
  type AdvanceOrderDetails,
  type AdvanceSchedule,
  newSchedule,
  orderTypeOfAdvance,
  scheduleOf,
} from '@/apps/korvel/services/orders/advanceOrderRules';
import type { OperationalOrder } from '@/apps/korvel/services/orders/operationalOrder';
import type { PosCart, PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const NOTHING = { fields: {} };

/** One fact of the cart: the till is drawn anew only where it changes. */
function useFact<Fact extends string | undefined>(cart: PosCart, read: (view: PosCartView) => Fact): Fact {
  const now = () => read(cart.view());
  return useSyncExternalStore(cart.subscribe, now, now);
}

/** Answers whether the kitchen has something of the bill in the cart, or somebody has paid a part of it. */
const isBegunBill = ({ activeOperationalOrderId, cart, charged, additionalCharges = [] }: PosCartView) =>
  activeOperationalOrderId !== undefined &&
  (Boolean(charged) || cart.some(({ isSent }) => isSent) || additionalCharges.some((fee) => fee.isDeposit));

/**
 * Orders for another day: the mode in which the till takes them, and those that wait to be handed over. `putAside` makes room in
 * the cart, and answers false where it could not.
 */
export function useAdvanceOrders(cart: PosCart, putAside: () => Promise<boolean>) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: vertical.id };
  const isOffered = supportsAdvanceOrders(vertical.id);
  const navigation = useNavigation<{ setParams: (parameters: object) => void }>();
  const { mode } = useLocalSearchParams<{ mode?: string }>();
  const isOn = isOffered && mode === 'advance-order';
  const today = useBusinessDay();
  const draft = useFact(cart, ({ activeDraftId }) => activeDraftId);
  // A sale that was to be brought stays so, and the customer's own door is known.
  const fulfillmentType = useFact(cart, ({ orderType }) =>
    orderType === 'delivery' ? 'delivery' : 'pickup',
  );
  const deliveryAddress = useFact(
    cart,
    (sale) => sale.deliveryAddress ?? sale.brought?.place?.deliveryAddress ?? '',
  );
  const [entered, setEntered] = useState<{ of?: string; fields: Partial<AdvanceSchedule> }>(NOTHING);
  // The next customer lives elsewhere, and comes on another day.
  const schedule: AdvanceSchedule = {
    ...newSchedule(today),
    fulfillmentType,
    deliveryAddress,
    ...(entered.of === draft && entered.fields),
  };
  const orderType = orderTypeOfAdvance(schedule);
  // The customer is told, and pays ahead of, what the order will come to.
  useEffect(() => {
    if (!isOn) return;
    cart.chargeAs(orderType);
    return () => cart.chargeAs(undefined);
  }, [cart, isOn, orderType]);
  /** The order whose deposit is being paid. */
  const ready = useRef<AdvanceOrderDetails>(undefined);
  const [deposit, setDeposit] = useState<number>();
  const take = (details: AdvanceOrderDetails | undefined) => {
    ready.current = details;
    cart.forgetPayment();
    setDeposit(details?.depositAmount);
  };
  const enter = (fields: Partial<AdvanceSchedule>) =>
    setEntered((before) => {
      const of = cart.view().activeDraftId;
      return { of, fields: { ...(before.of === of && before.fields), ...fields } };
    });
  function setOn(next: boolean) {
    // An order that was taken up is stored: the cart is not the only place where it is.
    if (cart.view().activeAdvanceOrderId) cart.startFreshSale();
    take(undefined);
    navigation.setParams({ mode: next ? 'advance-order' : undefined });
  }
  // What guests have on their table stays theirs. A parked sale may become an order.
  const leaveBill = useEffectEvent(async () => {
    await cart.restored();
    if (isBegunBill(cart.view()) && !(await putAside())) setOn(false);
  });
  useEffect(() => {
    if (isOn) void leaveBill();
  }, [isOn]);

  return {
    isOffered,
    isOn,
    schedule,
    enter,
    setOn,
    deposit: isOn ? deposit : undefined,
    /** The schedule is complete: what follows is the deposit. */
    take,

    /** Kept with its deposit, in the place of a sale. */
    async log(payment: ReadyPayment) {
      if (!ready.current) throw new Error('Choose when the order has to be ready.');
      const { logAdvanceOrder } = await loadTillWork();
      const sale = await logAdvanceOrder(cart, ready.current, payment, place);
      if (sale) {
        setEntered(NOTHING);
        // The next customer buys, unless somebody says otherwise.
        setOn(false);
      }
      return sale;
    },

    /** False where the change was refused. */
    async saveChange(details: AdvanceOrderDetails): Promise<boolean> {
      try {
        const { reviseAdvanceOrder, tellNotSent } = await loadTillWork();
        const { order, notSent } = await reviseAdvanceOrder(cart, details, place);
        setEntered(NOTHING);
        setOn(false);
        const amount = formatPeso(order.balanceDue);
        if (notSent !== undefined) {
          void tellNotSent({ ...branch, orderId: order.id }, notSent);
          return true;
        }
        void notify(
          'Advance order updated',
          fillText('{number} is now revision {revision}. What was paid stays paid; balance: {amount}.', {
            number: order.orderNumber,
            revision: order.revision,
            amount,
          }),
        );
        return true;
      } catch (failure) {
        const { title, message } = classifyUserFacingError(failure, 'Advance order was not saved');
        await notify(title, message);
        return false;
      }
    },

    /** Goes on with a bill, which is for today. */
    resumeBill(bill: OperationalOrder) {
      if (isOn) setOn(false);
      cart.resumeOperationalOrder(bill);
    },

    change(order: AdvanceOrder) {
      setOn(true);
      cart.resumeAdvanceOrder(order);
      enter(scheduleOf(order));
    },
  };
}

export type AdvanceOrders = ReturnType<typeof useAdvanceOrders>;
