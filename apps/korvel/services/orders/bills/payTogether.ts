import type { AllowedDiscount, DraftPayment, SalePlace } from '@/apps/korvel/offline/pos/types';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import type { SettledSale } from '@/apps/korvel/services/sales/settlement';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { isSameMoney, roundMoney } from '@/platform/values/money';
import { settleCart } from './settleCart';

/** The next pesos of what was handed over, in the order in which it was entered. */
function takeFrom(left: DraftPayment[], due: number): DraftPayment[] {
  const taken: DraftPayment[] = [];
  let rest = due;
  for (const tender of left) {
    const amount = Math.min(tender.amount, rest);
    if (!(amount > 0)) continue;
    taken.push({ ...tender, amount });
    tender.amount = roundMoney(tender.amount - amount);
    rest = roundMoney(rest - amount);
  }
  return taken;
}

export interface PaidTogether {
  /** A receipt for each bill: so each can be voided or returned by itself. */
  sales: SettledSale[];
  /** The reason why it stopped, and the bills that are not paid: the one that failed and those after it. */
  failure?: { orderNumbers: string[]; message: string };
}

/** One guest pays for several tables. `allowed`: what the owner has just allowed of each. */
export async function payTogether(
  orderIds: readonly string[],
  payment: ReadyPayment,
  place: SalePlace,
  allowed: ReadonlyArray<AllowedDiscount | undefined> = [],
): Promise<PaidTogether> {
  const carts = await Promise.all(
    orderIds.map(async (orderId, index) => {
      const order = await verticalPosService.getOrder({ ...place, orderId });
      if (!order?.isOpen) throw new UserActionError('One of these bills was paid or cancelled meanwhile.');
      const cart = createPosCart(place.businessId);
      cart.resumeOperationalOrder(order);
      if (allowed[index]) cart.allowDiscount(allowed[index]);
      return cart;
    }),
  );
  const due = roundMoney(carts.reduce((sum, cart) => sum + cart.view().due, 0));
  const left = payment.payments.map((tender) => ({ ...tender }));
  if (!isSameMoney(due, roundMoney(left.reduce((sum, { amount }) => sum + amount, 0)))) {
    throw new UserActionError('These bills have changed. Open the payment again.');
  }
  const sales: SettledSale[] = [];
  for (const [index, cart] of carts.entries()) {
    const { due: own } = cart.view();
    try {
      const payments = takeFrom(left, own);
      // The change is given once, and the last receipt that was paid in cash tells it.
      const isMoreCash = left.some(({ method, amount }) => method === 'cash' && amount > 0);
      const change = isMoreCash ? 0 : payment.tendered - due;
      const given = { payments, tendered: roundMoney(own + change), utang: payment.utang };
      const sale = await settleCart(cart, given, place);
      if (sale) sales.push(sale);
    } catch (failure) {
      if (sales.length === 0) throw failure;
      const orderNumbers = carts.slice(index).map((each) => each.view().activeOrderNumber ?? '');
      return { sales, failure: { orderNumbers, message: failure instanceof Error ? failure.message : '' } };
    }
  }
  return { sales };
}
