import type {
  CartLine,
  CheckoutCharge,
  DraftPayment,
  OrderType,
  PaymentMethodKey,
  PosDiscount,
  SaleTotals,
  ServingDetails,
  TransactionDraft,
  TransactionIdentity,
} from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { PaymentEntry } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { nextPosOrderNumber } from '@/apps/korvel/services/pos/posOrderNumbers';
import { roundMoney } from '@/platform/values/money';
import { lineOfOrder, linesWithOwnKeys, type OrderLine, repriceCart } from './cartLines';
import { addCheckoutCharges, chargesOfCart, sumOfCharges } from './checkoutCharges';
import { posCartLineKey } from './linePricing';
import { createTransactionDraft, newActiveDraftId, nextDraftTime } from './transactionDraft';

/** The cart of the sale screen and the draft that it belongs to. */
export interface PosLocalState extends ServingDetails {
  cart: CartLine[];
  orderType: OrderType;
  selectedPaymentMethod: PaymentMethodKey;
  cartNote?: string;
  customerId?: string;
  customerName?: string;
  customerPriceTier?: string;
  discount?: PosDiscount;
  activeDraftId?: string;
  /** The parked sale that this cart came from: paying or parking the cart replaces it. */
  activeHeldSaleId?: string;
  activeOrderNumber?: string;
  activeTransactionIdentity?: TransactionIdentity;
  activeDraftUpdatedAt?: string;
  activeOperationalOrderId?: string;
  /** The order for another day that is changed or handed over. */
  activeAdvanceOrderId?: string;
  /** Fixed as long as the draft lives: a sale that is sent twice is settled once. */
  activeSettlementIdempotencyKey?: string;
  /** How this customer pays, as far as it was entered. The next one starts anew. */
  payment?: PaymentEntry;
  lastCompleted?: SaleTransaction | TransactionDraft;
}

export const defaultPosLocalState: PosLocalState = {
  cart: [],
  orderType: 'dine_in',
  selectedPaymentMethod: 'cash',
};

type State = PosLocalState;
const now = () => new Date().toISOString();
const keyOfDraft = (id: string | number) => `settle:${id}`;

/** The state after a change of the sale: a draft begins with the first line, note or customer and ends with the last. */
export function touchDraft(state: State): State {
  const { cart, cartNote, customerId, customerName } = state;
  if (cart.length === 0 && !cartNote && !customerId && !customerName) {
    return {
      ...state,
      activeDraftId: undefined,
      activeDraftUpdatedAt: undefined,
      activeSettlementIdempotencyKey: undefined,
    };
  }
  const activeDraftId = state.activeDraftId ?? newActiveDraftId();
  return {
    ...state,
    activeDraftId,
    activeDraftUpdatedAt: now(),
    activeSettlementIdempotencyKey: state.activeSettlementIdempotencyKey ?? keyOfDraft(activeDraftId),
    payment: state.activeDraftId ? state.payment : undefined,
  };
}

/** An empty cart at the same counter. */
export const clearedState = ({ orderType, selectedPaymentMethod, lastCompleted }: State): State => ({
  cart: [],
  orderType,
  selectedPaymentMethod,
  lastCompleted,
});

const servingOf = (of: ServingDetails): ServingDetails => ({
  additionalCharges: of.additionalCharges,
  deliveryAddress: of.deliveryAddress,
  deliveryContact: of.deliveryContact,
  deliveryTime: of.deliveryTime,
  tableLabel: of.tableLabel,
  guestCount: of.guestCount,
  projectId: of.projectId,
  projectName: of.projectName,
});

export const freshState = (state: State): State => ({ ...clearedState(state), orderType: 'dine_in' });

export const withCustomer = (state: State, id: string, name: string, tier: string): State => ({
  ...state,
  customerId: id,
  customerName: name,
  customerPriceTier: tier,
  // Wholesale prices are the discount.
  discount:
    tier === 'wholesale' && (state.discount?.type === 'member' || state.discount?.type === 'preset')
      ? undefined
      : state.discount,
});

const saleOf = (draft: TransactionDraft) => ({
  ...servingOf(draft),
  orderType: draft.orderType ?? 'dine_in',
  cartNote: draft.note,
  customerId: draft.customerId,
  customerName: draft.customerName,
  customerPriceTier: draft.customerPriceTier,
  discount: draft.discount,
  activeOrderNumber: draft.orderNumber,
  activeTransactionIdentity: draft.transactionIdentity,
  activeOperationalOrderId: draft.operationalOrderId,
  activeSettlementIdempotencyKey: draft.settlementIdempotencyKey || keyOfDraft(draft.id),
});

export const stateOfHeldSale = (state: State, sale: TransactionDraft): State => ({
  ...clearedState(state),
  ...saleOf(sale),
  cart: repriceCart(linesWithOwnKeys(sale.items, `resume:${sale.id}`)),
  activeDraftId: newActiveDraftId(),
  activeHeldSaleId: sale.id,
  activeDraftUpdatedAt: now(),
});

export const stateOfDraft = (state: State, draft: TransactionDraft, isHeld: boolean): State =>
  touchDraft({
    ...clearedState(state),
    ...saleOf(draft),
    cart: repriceCart(draft.items),
    activeDraftId: state.activeDraftId,
    activeHeldSaleId: isHeld ? draft.id : undefined,
  });

/** What the cart takes over of a kitchen or table order. */
export interface OpenOrder extends ServingDetails {
  id: string;
  orderNumber?: string;
  orderType?: OrderType;
  note?: string;
  customerId?: string;
  customerName?: string;
  customerPriceTier?: string;
  discount?: PosDiscount;
  sourceAdvanceOrderId?: string;
  settlementIdempotencyKey?: string;
  lines?: ReadonlyArray<OrderLine & { id: string; status: string }>;
}

/** What was taken off an order is stored as null. */
export const withoutNulls = <R extends object>(record: R): R =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)) as R;

const linesOfOpenOrder = ({ lines = [] }: Pick<OpenOrder, 'lines'>): CartLine[] =>
  lines
    .filter(({ status }) => status !== 'cancelled')
    .map(({ id, status, ...line }) => ({
      ...lineOfOrder(line, id, 'pc'),
      isSent: status === 'draft' ? undefined : true,
    }));

export const stateOfOpenOrder = (state: State, order: OpenOrder, heldSaleId: string | undefined): State => ({
  ...clearedState(state),
  ...servingOf(order),
  cart: linesOfOpenOrder(order),
  orderType: order.orderType ?? 'dine_in',
  cartNote: order.note,
  customerId: order.customerId,
  customerName: order.customerName,
  customerPriceTier: order.customerPriceTier,
  discount: order.discount,
  activeDraftId: `operational-${order.id}`,
  activeHeldSaleId: heldSaleId,
  activeOrderNumber: order.orderNumber,
  activeDraftUpdatedAt: now(),
  activeOperationalOrderId: order.id,
  activeAdvanceOrderId: order.sourceAdvanceOrderId,
  activeSettlementIdempotencyKey: order.settlementIdempotencyKey ?? keyOfDraft(order.id),
});

/** The cart after another till has worked on its bill: what was added there is owed, what was called off is not. */
export function stateAfterOrder(state: State, order: OpenOrder): State {
  const known = new Map(order.lines?.map((line) => [line.id, line]));
  const left = state.cart.filter((line) => known.get(posCartLineKey(line))?.status !== 'cancelled');
  const keys = new Set(left.map(posCartLineKey));
  const added = linesOfOpenOrder(order).filter((line) => !keys.has(posCartLineKey(line)));
  const sent = left.map((line): CartLine => {
    const status = known.get(posCartLineKey(line))?.status;
    return status && status !== 'draft' && !line.isSent ? { ...line, isSent: true } : line;
  });
  const isSame =
    added.length === 0 &&
    sent.length === state.cart.length &&
    sent.every((line, at) => line === state.cart[at]);
  return isSame ? state : touchDraft({ ...state, cart: [...sent, ...added] });
}

/** The cart after its bill was closed elsewhere: what the kitchen never heard of is a sale of its own, at the same table. */
export function stateAfterClosedOrder(state: State, { lines = [] }: Pick<OpenOrder, 'lines'>): State {
  const known = new Set(lines.map(({ id }) => id));
  const cart = state.cart.filter((line) => !line.isSent && !known.has(posCartLineKey(line)));
  if (cart.length === 0) return freshState(state);
  const { orderType, tableLabel, guestCount } = state;
  return touchDraft({ ...clearedState(state), cart, orderType, tableLabel, guestCount });
}

/** What the cart takes over of an order for another day. */
export interface OrderAhead {
  id: string;
  orderNumber: string;
  /** Of the kitchen's order, and of the one sale that hands it over. */
  kitchenOrderId: string;
  orderType: OrderType;
  deliveryAddress?: string;
  customerPhone?: string;
  notes?: string;
  customerId: string;
  customerName: string;
  customerPriceTier?: string;
  discount?: PosDiscount;
  additionalCharges?: CheckoutCharge[];
  projectId?: string;
  projectName?: string;
  lines: readonly CartLine[];
}

/** What a customer has paid ahead comes off the bill. */
export const depositCharge = (orderNumber: string, paid: number): CheckoutCharge[] =>
  paid > 0
    ? [
        {
          id: 'deposit',
          label: `Deposit paid · ${orderNumber}`,
          amount: -paid,
          receiptVisibility: 'line_item',
          isDeposit: true,
        },
      ]
    : [];

/** To be handed over now, less what was paid; without `paid`, to be changed. */
export const stateOfOrderAhead = (state: State, order: OrderAhead, paid?: number): State => ({
  ...clearedState(state),
  // At the prices of the order; of its stock the shop has known since then.
  cart: order.lines.map((line) => ({ ...line, availableStock: undefined })),
  additionalCharges: [...(order.additionalCharges ?? []), ...depositCharge(order.orderNumber, paid ?? 0)],
  orderType: order.orderType,
  deliveryAddress: order.deliveryAddress,
  deliveryContact: order.customerPhone,
  projectId: order.projectId,
  projectName: order.projectName,
  cartNote: order.notes,
  customerId: order.customerId,
  customerName: order.customerName,
  customerPriceTier: order.customerPriceTier,
  discount: order.discount,
  activeDraftId: `advance-${order.id}`,
  activeOrderNumber: order.orderNumber,
  activeAdvanceOrderId: order.id,
  activeOperationalOrderId: paid === undefined ? undefined : order.kitchenOrderId,
  activeSettlementIdempotencyKey: keyOfDraft(order.kitchenOrderId),
  activeDraftUpdatedAt: now(),
});

function draftOf(state: State, totals: SaleTotals) {
  return {
    ...totals,
    ...servingOf(state),
    orderNumber: state.activeOrderNumber ?? nextPosOrderNumber(),
    transactionIdentity: state.activeTransactionIdentity,
    items: state.cart,
    orderType: state.orderType,
    discount: state.discount,
    discountType: state.discount?.type,
    discountIdRef: state.discount?.idNumber,
    note: state.cartNote,
    customerId: state.customerId,
    customerName: state.customerName,
    customerPriceTier: state.customerPriceTier,
    operationalOrderId: state.activeOperationalOrderId,
    advanceOrderId: state.activeAdvanceOrderId,
    settlementIdempotencyKey:
      state.activeSettlementIdempotencyKey ?? keyOfDraft(state.activeDraftId ?? nextDraftTime()),
  };
}

/** The cart on its way to the counter's till; undefined when it is empty. */
export function draftForCheckout(
  state: State,
  totals: SaleTotals,
  payments?: readonly DraftPayment[],
): TransactionDraft | undefined {
  if (state.cart.length === 0) return undefined;
  const single: DraftPayment = { method: state.selectedPaymentMethod, amount: totals.total };
  const draft = createTransactionDraft({ ...draftOf(state, totals), payments: [single] });
  const charged = addCheckoutCharges(draft, state.additionalCharges ?? []);
  return payments ? { ...charged, payments: payments.map((payment) => ({ ...payment })) } : charged;
}

export interface HoldOptions {
  paymentFlow?: TransactionDraft['paymentFlow'];
  operationalOrderId?: string;
  operationalOrderNumber?: string;
  identity?: TransactionIdentity;
  sourceDeviceLabel?: string;
}

/** The cart as a parked sale, in the place of the one that it came from. */
export function draftToHold(
  state: State,
  totals: SaleTotals,
  options: HoldOptions,
  replaced: TransactionDraft | undefined,
): TransactionDraft {
  const charges = chargesOfCart(state.additionalCharges ?? [], state.cart);
  const added = sumOfCharges(charges);
  const draft = createTransactionDraft({
    ...draftOf(
      { ...state, activeOrderNumber: options.operationalOrderNumber ?? state.activeOrderNumber },
      totals,
    ),
    status: 'draft',
    payments: [],
    transactionIdentity: options.identity ?? state.activeTransactionIdentity,
    serviceChargeTotal: roundMoney(totals.serviceChargeTotal + added),
    serviceChargeName:
      charges.length > 0
        ? [totals.serviceChargeName, ...charges.map(({ label }) => label)].filter(Boolean).join(' + ')
        : totals.serviceChargeName,
    total: roundMoney(totals.total + added),
    paymentFlow: options.paymentFlow,
    operationalOrderId: options.operationalOrderId ?? state.activeOperationalOrderId,
    operationalOrderNumber: options.operationalOrderNumber,
    sourceDeviceLabel: options.sourceDeviceLabel ?? replaced?.sourceDeviceLabel,
    additionalCharges: charges.length > 0 ? charges : undefined,
  });
  if (!replaced) return draft;
  const { id, receiptNumber, createdAt } = replaced;
  return { ...draft, id, receiptNumber, createdAt };
}
