import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import type { SettledSale } from '@/apps/korvel/services/sales/settlement';
import { settleCounterSale } from './counterSale';

/** The cart becomes a stored sale and is empty, or stays as it is. Undefined for one that got empty meanwhile. */
export async function settleCart(
  cart: PosCart,
  payment: ReadyPayment,
  place: SalePlace,
): Promise<SettledSale | undefined> {
  const draft = cart.prepareTransaction(payment.payments);
  if (!draft) return undefined;
  await cart.stored();
  const sale = await settleCounterSale(draft, place, payment);
  cart.commitTransaction(sale);
  return sale;
}
