import type { OrderType, PosDiscount, ServingDetails } from '@/apps/korvel/offline/pos/records';
import type { TransactionItem } from '@/apps/korvel/offline/sales/records';
import { type BusinessRecord, declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import type { BusinessVerticalId, FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/records';

/** A record of one branch. Its further fields belong to the service that writes it. */
interface KitchenRecord extends BusinessRecord {
  branchId: string;
  createdAt?: string;
  [field: string]: unknown;
}

export type LineStatus = 'draft' | 'sent' | 'preparing' | 'ready' | 'served' | 'cancelled';

/** Under the key that the line has in the cart: by it the kitchen's dish, its stock and what is paid are one. */
export interface OperationalOrderLine
  extends Omit<TransactionItem, 'price' | 'qty' | 'lineTotal' | 'cartLineId'> {
  quantity: number;
  /** For one sale unit. */
  unitPrice: number;
  lineTotal: number;
  /** Where it is prepared. Absent: nobody has to prepare it. */
  station?: string;
  status: LineStatus;
  /** Of the order, when the kitchen got it. */
  sentRevision?: number;
  /** The sale that the guests paid it with. */
  paidBy?: string;
  updatedAt: string;
}

/** A kitchen or table order: an open bill, until it is paid. */
export interface OperationalOrder extends KitchenRecord, ServingDetails {
  orderNumber?: string;
  vertical?: BusinessVerticalId;
  paymentFlow?: FoodServicePaymentFlow;
  orderType?: OrderType;
  status?: 'draft' | 'sent' | 'preparing' | 'ready' | 'served' | 'billed' | 'paid' | 'cancelled';
  paymentStatus?: 'unpaid' | 'partial' | 'paid';
  servingStatus?: 'not_sent' | 'queued' | 'preparing' | 'ready' | 'served' | 'cancelled';
  /** Rises with each change of the order itself. */
  revision?: number;
  lines?: OperationalOrderLine[];
  subtotal?: number;
  discount?: PosDiscount;
  discountTotal?: number;
  total?: number;
  amountPaid?: number;
  balanceDue?: number;
  customerId?: string;
  customerName?: string;
  customerPriceTier?: string;
  note?: string;
  cashierName?: string;
  sourceDeviceLabel?: string;
  sourceAdvanceOrderId?: string;
  /** The sale that paid it. */
  transactionId?: string;
  /** The paid bill whose guests still owe what is on this one. */
  restOf?: string;
  transactionNumber?: string;
  /** One key pays it, on whatever device. */
  settlementIdempotencyKey?: string;
  createdBy?: string;
}

/** What is on a paid bill without being paid: a till that had not heard of the payment has added it. */
export function linesStillOwed({
  transactionId,
  status,
  lines = [],
}: OperationalOrder): OperationalOrderLine[] {
  if (!transactionId || status === 'cancelled' || !lines.some(({ paidBy }) => paidBy)) return [];
  return lines.filter((line) => !line.paidBy && line.status !== 'cancelled');
}

/** A till that was apart may have said something else of a bill since it was paid. */
function standingOf(order: OperationalOrder): OperationalOrder['status'] | 'owing' {
  if (!order.transactionId || order.status === 'cancelled') return order.status;
  return linesStillOwed(order).length > 0 ? 'owing' : 'paid';
}

/** One station's ticket of an order. */
export interface PreparationTicket extends KitchenRecord {
  orderId?: string;
  orderNumber?: string;
  station?: string;
  status?: 'queued' | 'preparing' | 'ready' | 'picked_up' | 'completed' | 'cancelled';
  revision?: number;
  lineIds?: string[];
  /** On tickets of an order that the kitchen had before. */
  updateKind?: 'updated';
}

/** What one line of an order took of the stock, or gave back. */
export interface ConsumptionEvent extends KitchenRecord {
  orderId?: string;
}

/** Kitchen devices wait for them: they go up before anything else. */
const FIRST = 5;

export const operationalOrders = declareRecords<OperationalOrder>({
  name: 'operational_orders',
  version: 2,
  domains: ['operations', 'reports'],
  columns: {
    order_number: (order) => order.orderNumber,
    status: standingOf,
    created_at: (order) => order.createdAt,
  },
  indexes: ['branch_id, created_at', 'branch_id, status, created_at', 'branch_id, order_number'],
  access: { ...readers.food_service, add: ['pos.use'], change: ['pos.use'], remove: [], shares: 'sales' },
  cloud: wholeRecord({ table: 'korvel_operational_orders', order: FIRST }),
});

export const preparationTickets = declareRecords<PreparationTicket>({
  name: 'preparation_tickets',
  domains: ['operations', 'reports'],
  columns: {
    order_id: (ticket) => ticket.orderId,
    status: (ticket) => ticket.status,
    created_at: (ticket) => ticket.createdAt,
  },
  indexes: ['order_id', 'branch_id, status, created_at'],
  access: { ...readers.food_service, add: ['pos.use'], change: ['pos.use'], remove: [], shares: 'sales' },
  cloud: wholeRecord({ table: 'korvel_preparation_tickets', order: FIRST }),
});

export const consumptionEvents = declareRecords<ConsumptionEvent>({
  name: 'consumption_events',
  domains: ['operations', 'reports', 'inventory'],
  columns: {
    order_id: (event) => event.orderId,
    created_at: (event) => event.createdAt,
  },
  indexes: ['order_id', 'branch_id, created_at'],
  access: { ...readers.food_service, add: ['pos.use'], change: ['pos.use'], remove: [], shares: 'sales' },
  cloud: wholeRecord({ table: 'korvel_consumption_events', order: FIRST + 1 }),
});
