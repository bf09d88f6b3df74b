import { useLocalSearchParams, useNavigation } from 'expo-router';
import { useRef, useState } from 'react';
import { tellNotSent } from '@/apps/korvel/components/orders/tellNotSent';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { supportsAdvanceOrders } from '@/apps/korvel/services/editions/businessVerticals';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import {
  type AdvanceOrderDetails,
  type AdvanceSchedule,
  newSchedule,
  scheduleOf,
} from '@/apps/korvel/services/orders/advanceOrderRules';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { logAdvanceOrder, reviseAdvanceOrder } from '@/apps/korvel/services/orders/logAdvanceOrder';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

/** With what the kitchen has of it. Money is not given back by itself. */
export async function cancelAdvanceOrder(branch: BranchScope, id: string, reason: string) {
  const { paidAmount: amount } = await advanceOrderService.cancel(branch, id, reason);
  if (amount === 0) return;
  await notify(
    'The deposit is still here',
    fillText('Void its receipt under Previous Transactions to give {amount} back.', {
      amount: formatPeso(amount),
    }),
  );
}

/** Orders for another day: the mode in which the till takes them, and those that wait to be handed over. */
export function useAdvanceOrders(cart: PosCart) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: vertical.id };
  const isOffered = supportsAdvanceOrders(vertical.id);
  const navigation = useNavigation<{ setParams: (parameters: object) => void }>();
  const { mode } = useLocalSearchParams<{ mode?: string }>();
  const isOn = isOffered && mode === 'advance-order';
  const today = useBusinessDay();
  const [entered, setEntered] = useState<Partial<AdvanceSchedule>>({});
  /** What the deposit that is being paid is for. */
  const ready = useRef<AdvanceOrderDetails>(undefined);
  const [deposit, setDeposit] = useState<number>();
  const take = (details: AdvanceOrderDetails | undefined) => {
    ready.current = details;
    setDeposit(details?.depositAmount);
  };
  const { value: orders = [] } = useLoaded({
    of: isOffered ? branch : undefined,
    domains: ['operations'],
    load: () => advanceOrderService.list(branch),
  });

  function setOn(next: boolean) {
    // An order that was taken up is stored: the cart is not the only place where it is.
    if (cart.view().activeAdvanceOrderId) cart.startFreshSale();
    take(undefined);
    navigation.setParams({ mode: next ? 'advance-order' : undefined });
  }

  return {
    isOffered,
    isOn,
    orders,
    schedule: { ...newSchedule(today), ...entered },
    enter: (fields: Partial<AdvanceSchedule>) => setEntered((before) => ({ ...before, ...fields })),
    setOn,
    deposit: isOn ? deposit : undefined,
    /** The schedule is complete: what follows is the deposit. */
    take,

    /** Kept with its deposit, in the place of a sale. */
    async log(payment: ReadyPayment) {
      if (!ready.current) throw new Error('Choose when the order has to be ready.');
      const sale = await logAdvanceOrder(cart, ready.current, payment, place);
      if (sale) {
        setEntered({});
        // The next customer buys, unless somebody says otherwise.
        setOn(false);
      }
      return sale;
    },

    /** False where the change was refused. */
    async saveChange(details: AdvanceOrderDetails): Promise<boolean> {
      try {
        const { order, notSent } = await reviseAdvanceOrder(cart, details, place);
        setEntered({});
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

    change(order: AdvanceOrder) {
      setOn(true);
      cart.resumeAdvanceOrder(order);
      setEntered(scheduleOf(order));
    },

    /** The customer is here: the cart holds the order, less what was paid. */
    handOver(order: AdvanceOrder) {
      if (isOn) setOn(false);
      cart.resumeOperationalOrder(order);
    },

    cancel: ({ id }: AdvanceOrder, reason: string) => cancelAdvanceOrder(branch, id, reason),
  };
}

export type AdvanceOrders = ReturnType<typeof useAdvanceOrders>;
