import type { OperationalOrder } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { TransactionDraft } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/records';
import { returnVoidedStock } from '@/apps/korvel/services/inventory/saleStock';
import { menuOfCart } from '@/apps/korvel/services/kitchen/menuService';
import { orderLineOf } from '@/apps/korvel/services/kitchen/orderRules';
import {
  linesMissingIn,
  type OrderDetails,
  verticalPosService,
} from '@/apps/korvel/services/kitchen/verticalPosService';
import { loadProfile } from '@/apps/korvel/services/printing/printContext';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { requestOperationalSync } from '@/apps/korvel/services/sync/operationalSyncSignal';
import { newUuid } from '@/platform/values/newUuid';
import { isCharge } from './cart/checkoutCharges';
import type { PosCart } from './cart/posCart';
import type { SalePlace } from './counterSale';
import { isFoodService } from './orderTypes';

type Bill = OrderDetails & Pick<TransactionDraft, 'total'>;

/** What the order keeps of a bill, so that any till can go on with it. */
const detailsOf = (bill: Bill): OrderDetails => ({
  additionalCharges: bill.additionalCharges,
  deliveryAddress: bill.deliveryAddress,
  deliveryContact: bill.deliveryContact,
  deliveryTime: bill.deliveryTime,
  tableLabel: bill.tableLabel?.trim() || undefined,
  guestCount: bill.guestCount,
  orderType: bill.orderType,
  note: bill.note,
  customerId: bill.customerId,
  customerName: bill.customerName,
  customerPriceTier: bill.customerPriceTier,
  discount: bill.discount,
  discountTotal: bill.discountTotal,
  total: bill.total,
});

/**
 * The cart becomes an open bill that every till of the branch sees, or goes back to the one that it came from. Answers
 * the bill with the lines that the kitchen has yet to read.
 */
export async function saveOpenBill(
  cart: PosCart,
  place: SalePlace,
  { paymentFlow, sends }: { paymentFlow: FoodServicePaymentFlow; sends: boolean },
): Promise<OperationalOrder> {
  const { businessId, branchId, businessVertical: vertical } = place;
  const { userId: createdBy } = await requireRight('pos.use');
  const orderId = cart.view().activeOperationalOrderId ?? newUuid();
  // Kept before anything is stored: an app that ends in between comes back to the same bill.
  cart.linkOperationalOrder(orderId);
  const view = cart.view();
  await cart.pausePersistence();
  try {
    const { cashierName } = await loadProfile(place);
    const ref = { businessId, branchId, orderId, createdBy };
    const details = {
      ...detailsOf({ ...view, note: view.cartNote, total: view.due }),
      paymentFlow,
      cashierName,
    };
    const order = await writeTogether(async (together) => {
      const known = await verticalPosService.getOrder(ref, together);
      const saved = known
        ? await verticalPosService.syncOrderCart({ ...ref, cart: view.cart, details }, together)
        : await verticalPosService.createOrder(
            {
              ...ref,
              ...details,
              id: orderId,
              vertical,
              cart: view.cart,
              settlementIdempotencyKey: view.activeSettlementIdempotencyKey,
            },
            together,
          );
      if (!sends) return saved;
      const { order: sent } = await verticalPosService.sendToPreparation(ref, together);
      const fresh = sent.lines?.filter(({ sentRevision }) => sentRevision === sent.revision);
      return { ...sent, lines: fresh?.length ? fresh : sent.lines };
    });
    requestOperationalSync('sale');
    if (view.activeHeldSaleId) cart.settleHeldSale(view.activeHeldSaleId);
    cart.startFreshSale();
    return order;
  } finally {
    cart.resumePersistence();
  }
}

/** The bill that a sale pays: an open one, or one of its own where somebody has to prepare what was sold. */
export async function billOfSale(
  { operationalOrderId, items, orderNumber }: TransactionDraft,
  place: SalePlace,
): Promise<Pick<OperationalOrder, 'id' | 'orderNumber'> | undefined> {
  if (!isFoodService(place.businessVertical)) return undefined;
  const id = operationalOrderId ?? newUuid();
  const open = operationalOrderId && (await verticalPosService.getOrder({ ...place, orderId: id }));
  if (open) return open;
  const menu = await menuOfCart(place, items);
  if (!items.some((line) => orderLineOf(line, menu.get(line.productId)).station)) return undefined;
  return { id, orderNumber };
}

/** Hands what was sold to the kitchen and closes the bill, together with the sale. */
export async function serveSale(
  sale: SaleTransaction,
  draft: TransactionDraft | undefined,
  together: Together,
): Promise<void> {
  const { businessId, branchId, operationalOrderId: orderId, userId: createdBy } = sale;
  if (!orderId || !isFoodService(sale.businessVertical ?? 'retail')) return;
  if (!draft) throw new Error('A bill is paid with the cart that holds it.');
  const ref = { businessId, branchId, orderId, createdBy };
  const cart = draft.items.filter((line) => !isCharge(line));
  const details = detailsOf(draft);
  const order = await verticalPosService.getOrder(ref, together);
  if (order) {
    if (linesMissingIn(order, cart).length > 0) {
      throw new UserActionError(
        'Another device has added to this bill. Look at the cart again, then charge it.',
      );
    }
    await verticalPosService.syncOrderCart({ ...ref, cart, details }, together);
  } else {
    await verticalPosService.createOrder(
      {
        ...ref,
        ...details,
        id: orderId,
        orderNumber: sale.operationalOrderNumber,
        vertical: sale.businessVertical,
        paymentFlow: 'pay_as_ordered',
        cart,
      },
      together,
    );
  }
  await verticalPosService.sendToPreparation(ref, together);
  await verticalPosService.settleOrder(
    { ...ref, transaction: sale, idempotencyKey: sale.idempotencyKey },
    together,
  );
}

/** Of a kitchen's order goes back what is not made yet. */
export async function takeBackBill(voided: SaleTransaction, together: Together): Promise<void> {
  const { businessId, branchId, operationalOrderId: orderId = '', voidedBy, voidReason } = voided;
  const order = { businessId, branchId, orderId, createdBy: voidedBy };
  const known = await verticalPosService.getOrder(order, together);
  // Two tills that were apart were paid for it: the other sale still stands.
  if (known?.transactionId && known.transactionId !== voided.id) return;
  if (known) {
    await verticalPosService.cancelOrder(
      { ...order, reason: voidReason ?? '', isVoidedSale: true },
      together,
    );
  } else await returnVoidedStock(voided, together);
}
