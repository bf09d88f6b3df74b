/*
 * Turns a stored order, or a sale that pays into one, into the sale-shaped data from which
 * buildRoofingDocument makes a paper. Control comes in through four exported functions: one builds
 * that data for an order, one lists the papers a reader may open, and two make a paper's HTML, for
 * a sale or for one release. All of them pass through withOrder, which lays the ordered goods,
 * totals and customer over a sale. The reader's role is worked out afresh for each listing and
 * each paper, so a change of view on the till counts at once.
 */
import { averageCost } from '@/apps/korvel/offline/orders/orderFigures';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { CHARGE } from '@/apps/korvel/offline/sales/transactionTotals';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { advanceOrderOf } from '@/apps/korvel/services/orders/advanceOrder';
import { findOrder, type OrderRef, orderRefOf } from '@/apps/korvel/services/orders/changeOrder';
import { orderedItems } from '@/apps/korvel/services/orders/orderedItems';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import type { SaleDocumentKind } from './saleDocumentLines';
import { buildRoofingDocument, mayOpenDocument, SALE_DOCUMENTS, type SaleOnPaper } from './saleDocuments';

/** Stands among the fees: it is neither owed nor paid. */
const returnedItem = (worth: number): TransactionItem => ({
  id: 'returned',
  catalogItemId: `${CHARGE}returned`,
  productId: `${CHARGE}returned`,
  name: sayOnPaper('Returned'),
  price: -worth,
  qty: 1,
  lineTotal: -worth,
});

/**
 * What the sale says about customer, delivery and project wins, and an empty string there counts
 * as unsaid and falls back to the order. The note is the exception: it is taken from the order
 * even where the sale has one.
 */
function withOrder(sale: SaleOnPaper, order: Order): SaleOnPaper {
  const { details, balance } = readOrder(order);
  const { returnedWorth, netTotal } = advanceOrderOf(order);
  // The cost comes from the releases where averageCost finds one, and otherwise stays the item's
  // own. A cost of 0 is kept, since only null and undefined fall through.
  const items = orderedItems(order).map((item) => ({
    ...item,
    unitCost: averageCost(order.releases, item.id) ?? item.unitCost,
  }));
  // With one sheet of 1,027.80 brought back from an order of 7,694.60, a row of −1,027.80 joins
  // the goods and the total is the net 6,666.80. An order paid beyond that has a negative balance,
  // which is printed as 0.
  return {
    ...sale,
    advanceOrderItems: [...items, ...(returnedWorth > 0 ? [returnedItem(returnedWorth)] : [])],
    advanceOrderTotal: netTotal,
    advanceOrderBalanceDue: Math.max(0, balance),
    advanceOrderNumber: details.number,
    customerId: sale.customerId || details.customerId,
    customerName: sale.customerName || details.customerName,
    deliveryAddress: sale.deliveryAddress || details.deliveryAddress,
    deliveryContact: sale.deliveryContact || details.deliveryContact || details.customerPhone,
    projectName: sale.projectName || details.projectName,
    note: details.note,
  };
}

/** A payment with all that was ordered, where it pays into an order and does not say so itself. */
async function resolveAdvanceOrderDocumentTransaction(sale: SaleOnPaper): Promise<SaleOnPaper> {
  // The payment that clears an order names its goods alone, for the reports.
  const isWhole = sale.advanceOrderItems?.length && sale.advanceOrderPaymentKind !== 'settlement';
  // Goods of a part payment are kept as the sale lists them. A settlement, or a payment without
  // goods, goes on to the order, but only if it names one.
  if (isWhole || !sale.advanceOrderId) return sale;
  // An order that is not found is no error here: the paper is then made from the sale alone.
  const order = await findOrder(orderRefOf(sale));
  return order ? withOrder(sale, order) : sale;
}

/** An order as its papers need it, also before anything was paid. */
export async function documentSaleOfOrder(ref: OrderRef): Promise<SaleOnPaper> {
  // The ids, dates and amounts come from the order itself, so this works without a single payment.
  // Goods are left empty in the bare sale and are filled in by withOrder as advanceOrderItems.
  const order = await findOrder(ref);
  if (!order) throw new UserActionError('This order is no longer available.');
  const { id, businessId, branchId, vertical, createdAt, deviceId } = order;
  const { details, isCancelled, total, taxTotal, taxInclusive, paid } = readOrder(order);
  // Only the latest payment that has a sale is looked up. Its payments and its date go on the
  // paper if something is paid and that sale is not voided; otherwise the paper shows no payment.
  const last = order.payments.findLast(({ saleId }) => saleId)?.saleId;
  const sale = last ? await salesLedger.get({ businessId }, last) : undefined;
  // The default applies only where the order has no type of its own, and anything but a delivery
  // is then taken out.
  const { orderType = details.fulfillmentType === 'delivery' ? 'delivery' : 'take_out' } = details;
  const bare: SaleTransaction = {
    id,
    businessId,
    branchId,
    businessVertical: vertical,
    createdAt,
    deviceId,
    orderType,
    total,
    transactionNumber: details.number,
    receiptNumber: details.number,
    cashierName: details.cashierName,
    items: [],
    payments: [],
    subtotal: total,
    discountTotal: 0,
    serviceChargeTotal: 0,
    taxTotal,
    taxInclusive,
    updatedAt: order.updatedAt,
    syncStatus: 'synced',
    status: isCancelled ? 'voided' : 'completed',
  };
  // The payments have receipts of their own; the number is the one by which the customer knows the order.
  return withOrder(
    paid > 0 && sale && sale.status !== 'voided'
      ? { ...bare, payments: sale.payments, paidAt: sale.createdAt }
      : bare,
    order,
  );
}

/** Makes the paper for what left at one time, for whoever took it to sign. */
export async function openReleaseDocument(
  ref: OrderRef,
  releaseId: string,
): Promise<{ title: string; html: string }> {
  // The release is looked up by its id within the order, so a wrong release id ends in the same
  // message as a missing order.
  const order = await findOrder(ref);
  const release = order?.releases.find(({ id }) => id === releaseId);
  if (!order || !release) throw new UserActionError('This order is no longer available.');
  const whole = await documentSaleOfOrder(ref);
  // Keeps the rows that have a quantity in this release; a row without one, such as that for
  // returned goods, drops out. Measures shrink in proportion: a baseQuantity of 25.2 for 7 pieces
  // becomes 25.2 × 3 / 7 = 10.8 for 3. An undefined measure stays undefined.
  const advanceOrderItems = (whole.advanceOrderItems ?? []).flatMap((item) => {
    const qty = release.quantities[item.id] ?? 0;
    const part = (quantity: number | undefined) => quantity && (quantity * qty) / item.qty;
    const { baseQuantity, quantityUnits } = item;
    return qty > 0
      ? [{ ...item, qty, baseQuantity: part(baseQuantity), quantityUnits: part(quantityUnits) }]
      : [];
  });
  const kind = readOrder(order).details.fulfillmentType === 'delivery' ? 'delivery' : 'pickup';
  const { receivedBy, id, at: createdAt } = release;
  const profile = await getBranchReceiptProfile(ref.businessId, ref.branchId);
  // Each part has a paper of its own.
  const receiptNumber = `${whole.receiptNumber}-${order.releases.indexOf(release) + 1}`;
  // The id and the date become those of the release. The number is the order's with the place of
  // the release behind it, counted from 1, so the second release of Q-12 is Q-12-2.
  const sale = { ...whole, id, createdAt, advanceOrderItems, receiptNumber };
  const { label = '' } = SALE_DOCUMENTS.find((each) => each.kind === kind) ?? {};
  return { title: label, html: buildRoofingDocument(sale, kind, await readerRole(), profile, receivedBy) };
}

/** A till that its owner has left to the counter is the counter's. */
async function readerRole(): Promise<KorvelRole> {
  // Without a session, or while the cashier view is active, the role is the cashier's, even if an
  // owner is signed in.
  const [session, view] = await Promise.all([getKorvelSession(), cashierViewModeService.load()]);
  return (!view.active && session?.role) || 'cashier';
}

/** Lists the papers of a sale that whoever is here may open. */
export async function saleDocumentsFor(sale: SaleTransaction): Promise<typeof SALE_DOCUMENTS> {
  const role = await readerRole();
  // An ordinary sale has no advanceOrderItems, so its own items are searched instead.
  const { items, advanceOrderItems = items } = await resolveAdvanceOrderDocumentTransaction(sale);
  // One item at the dealer's price is enough to offer the dealer's paper, but the role must still
  // allow it.
  const isForDealer = advanceOrderItems.some(({ customerPriceTier }) => customerPriceTier === 'dealer');
  return SALE_DOCUMENTS.filter(
    ({ kind }) => mayOpenDocument(kind, role) && (kind !== 'dealer' || isForDealer),
  );
}

/**
 * The three reads do not depend on each other and run together; if one fails, no paper is made.
 * The role is handed on because a caller can ask for a kind that saleDocumentsFor did not list.
 */
export async function openSaleDocument(sale: SaleOnPaper, kind: SaleDocumentKind): Promise<string> {
  const [whole, role, profile] = await Promise.all([
    resolveAdvanceOrderDocumentTransaction(sale),
    readerRole(),
    getBranchReceiptProfile(sale.businessId, sale.branchId),
  ]);
  return buildRoofingDocument(whole, kind, role, profile);
}
