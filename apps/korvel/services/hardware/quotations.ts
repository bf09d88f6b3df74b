/*
 * Runs quotations for building jobs on top of the general orders: a quotation is an order of kind
 * 'quotation', and its status, deposit and debt are worked out whenever it is read. Creating and
 * revising turn a cart and its terms into the details of an order. Handing out adds a release, and
 * cancelling is allowed only while the customer holds no goods. Reading functions turn orders into
 * quotations through hardwareQuotationOf, so lists and single reads show the same figures.
 */
import {
  type HardwareQuotationStatus,
  hardwareQuotationStatusOf,
} from '@/apps/korvel/offline/orders/orderLists';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { owedOf } from '@/apps/korvel/offline/orders/owedOf';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { saleRulesOf } from '@/apps/korvel/offline/workspace/taxRules';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { type AdvanceOrder, advanceOrderOf } from '@/apps/korvel/services/orders/advanceOrder';
import { type FulfillmentDetails, releaseOf } from '@/apps/korvel/services/orders/advanceOrderFulfillment';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { changeOrder, findOrder, type OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import type { GivenDetails } from '@/apps/korvel/services/orders/orderCart';
import { heldByCustomer } from '@/apps/korvel/services/orders/returnOrdered';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { detailsOfSale } from '@/apps/korvel/services/pos/cart/posLocalState';
import { reserveFoodOrderNumber } from '@/apps/korvel/services/pos/posOrderNumbers';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { searchForm } from '@/platform/values/searchForm';

/** Goods for a building job: quoted, paid ahead in part, handed out in parts. Read from its order and stored by nobody. */
export interface HardwareQuotation extends Omit<AdvanceOrder, 'status'> {
  status: HardwareQuotationStatus;
  /**
   * The deposit that was agreed, not what was paid; it is 0 where the order names none.
   */
  depositAmount: number;
  /** For goods that have left. An offer owes nothing. */
  owed: number;
}

/**
 * Serves both as the list of statuses to count and as the check on a filter that arrives as plain
 * text.
 */
const STATUSES: readonly HardwareQuotationStatus[] = [
  'draft',
  'partially_fulfilled',
  'fulfilled',
  'cancelled',
];

/** A filter beside the statuses: goods have left, and money is still to come. */
export const UNPAID = 'unpaid';

/**
 * owedOf gives hundredths, so 29769 becomes 297.69. An order for which it gives nothing owes 0.
 */
const hardwareQuotationOf = (order: Order): HardwareQuotation => ({
  ...advanceOrderOf(order),
  status: hardwareQuotationStatusOf(order),
  depositAmount: readOrder(order).details.depositAmount ?? 0,
  owed: (owedOf(order)?.amount ?? 0) / 100,
});

export interface QuotationTerms {
  /** The id of the form: pressed again after an answer that got lost, it quotes nothing twice. */
  id: string;
  /**
   * In whole currency units, unlike the amount from owedOf.
   */
  depositAmount: number;
}

/**
 * Checks the cart and gathers the details that creating and revising share. It throws before
 * anything is written if the customer or the goods are missing.
 */
async function detailsOf(cart: PosCart, { depositAmount }: QuotationTerms): Promise<GivenDetails> {
  const view = cart.view();
  if (!view.customerName) throw new UserActionError('Choose a customer and hardware item.');
  if (view.cart.length === 0) throw new UserActionError('Choose a customer and hardware item.');
  const isDelivered = view.orderType === 'delivery';
  // The record is read only for the phone number. If that fails, the quotation goes ahead without
  // one.
  const customer = await customerService.getCustomer(view.customerId ?? '').catch(() => null);
  // The fields after the spread replace those of the cart, so orderType and fulfillmentType agree
  // with each other. Without a business profile, rules stays undefined.
  return {
    ...detailsOfSale({ ...view, note: view.cartNote }),
    customerPhone: customer?.phone,
    depositAmount,
    orderType: isDelivered ? 'delivery' : 'take_out',
    fulfillmentType: isDelivered ? 'delivery' : 'pickup',
    rules: view.businessProfile && saleRulesOf(view.businessProfile),
  };
}

/** Nothing leaves the stock, and nothing is paid. */
export async function createHardwareQuotation(
  branch: BranchScope,
  cart: PosCart,
  terms: QuotationTerms,
): Promise<void> {
  const { userId: createdBy } = await requireRight('pos.use');
  // This comes before a number is reserved, so a cart that is refused uses none up.
  const details = await detailsOf(cart, terms);
  const { cart: lines, additionalCharges } = cart.view();
  // Quotations draw from the same numbers as other orders, and only the prefix differs: ORD-15
  // becomes Q-15.
  const orderNumber = (await reserveFoodOrderNumber()).replace('ORD-', 'Q-');
  await verticalPosService.createOrder({
    ...branch,
    id: terms.id,
    orderNumber,
    createdBy,
    cart: lines,
    additionalCharges,
    details,
    kind: 'quotation',
    vertical: 'hardware',
  });
}

/** The customer wants something else, before anything has left. */
export async function reviseHardwareQuotation(
  branch: BranchScope,
  cart: PosCart,
  terms: QuotationTerms,
): Promise<void> {
  await requireRight('pos.use');
  // takenUp is the state in which the cart took up the order. It goes along as before, so that
  // revise can tell what this cart changed from what another till has saved since.
  const { cart: lines, additionalCharges = [], takenUp: before } = cart.view();
  const details = await detailsOf(cart, terms);
  const content = { ...branch, cart: lines, additionalCharges, details, before };
  await advanceOrderService.revise(terms.id, content);
}

/**
 * An order of another kind is treated like one that does not exist.
 */
export async function findHardwareQuotation(ref: OrderRef): Promise<HardwareQuotation | undefined> {
  const order = await findOrder(ref);
  return order?.kind === 'quotation' ? hardwareQuotationOf(order) : undefined;
}

/** The newest first. */
export async function pageHardwareQuotations(
  { search, status, ...branch }: BranchScope & { search?: string; status?: string },
  page: { after?: string | null; limit?: number } = {},
): Promise<RecordPage<HardwareQuotation>> {
  // Holds the status if it is a known one, and is empty otherwise. Being both the source of the
  // condition and the params, it keeps the question marks and values equal in number. UNPAID is no
  // status and gets its own condition; any other text filters nothing.
  const given = STATUSES.filter((each) => each === status);
  const conditions = [
    "kind = 'quotation'",
    ...given.map(() => 'order_status = ?'),
    ...(status === UNPAID ? ['owed > 0'] : []),
  ];
  const { records, next } = await orders.page(branch, {
    where: conditions.join(' AND '),
    params: given,
    search: searchForm(search),
    by: 'created_at',
    descending: true,
    ...page,
  });
  return { records: records.map(hardwareQuotationOf), next };
}

export async function hardwareQuotationStatusCounts(
  branch: BranchScope,
): Promise<Readonly<Record<HardwareQuotationStatus, number>>> {
  // One query for each status, all run together; a status without quotations is still in the
  // result, with 0.
  const count = (status: HardwareQuotationStatus) =>
    orders.count(branch, { where: "kind = 'quotation' AND order_status = ?", params: [status] });
  const counts = await Promise.all(STATUSES.map(async (status) => [status, await count(status)] as const));
  return Object.fromEntries(counts) as Record<HardwareQuotationStatus, number>;
}

/** Goods leave the stock, all that are left or so many of each line. */
export async function fulfillHardwareQuotation(
  ref: OrderRef,
  details: FulfillmentDetails,
): Promise<HardwareQuotation> {
  const { userId: createdBy } = await requireRight('pos.use');
  // The checks run inside the change, on the order that is being changed, and a throw there means
  // that no release is returned to be added.
  const changed = await changeOrder({ ...ref, createdBy }, async (order, together) => {
    if (order.kind !== 'quotation') throw new UserActionError('Quotation was not found.');
    if (readOrder(order).isCancelled) throw new UserActionError('This quotation was cancelled.');
    // Given quantities limit the release; without them all that is left goes out.
    return { releases: [await releaseOf(order, details, createdBy, together)] };
  });
  return hardwareQuotationOf(changed);
}

/** Cancels a quotation. Money that was paid for it is shown as money to give back. */
export async function cancelHardwareQuotation(ref: OrderRef, reason: string): Promise<void> {
  const order = await findOrder(ref);
  // What counts is what the customer holds now, so goods that were handed out and brought back do
  // not stand in the way.
  if (order && [...heldByCustomer(order).values()].some((quantity) => quantity > 0)) {
    throw new UserActionError('The customer has goods of this quotation. Take them back first.');
  }
  await verticalPosService.cancelOrder({ ...ref, reason });
}
