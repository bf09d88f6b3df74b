import type {
  CartLine,
  CheckoutCharge,
  DraftPayment,
  OrderType,
  PosDiscount,
} from '@/apps/korvel/offline/pos/records';
import { type BusinessRecord, declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export interface AdvanceOrderLine extends CartLine {
  /** The key of the cart's line. */
  id: string;
}

export interface AdvanceOrderPayment extends DraftPayment {
  id: string;
  /** The sale that took this money. */
  transactionId: string;
  createdAt: string;
}

export interface AdvanceOrderRevision {
  id: string;
  revision: number;
  changedAt: string;
  changedBy?: string;
  previousTotal: number;
  newTotal: number;
}

/** Ordered now, wanted on another day. */
export interface AdvanceOrder extends BusinessRecord {
  branchId: string;
  orderNumber: string;
  businessVertical: BusinessVerticalId;
  customerId: string;
  customerName: string;
  customerPhone?: string;
  customerPriceTier?: string;
  orderDate: string;
  readyDate: string;
  readyAt: string;
  /** When the kitchen starts. Absent: nobody cooks it. */
  kitchenPrepAt?: string;
  /** The kitchen's order, as soon as there is one: whichever till sends it, it is the same. */
  kitchenOrderId: string;
  fulfillmentType: 'pickup' | 'delivery';
  deliveryAddress?: string;
  orderType: OrderType;
  notes?: string;
  lines: AdvanceOrderLine[];
  additionalCharges?: CheckoutCharge[];
  projectId?: string;
  projectName?: string;
  discount?: PosDiscount;
  subtotal: number;
  discountTotal: number;
  total: number;
  /** What was paid of it before it is handed over. */
  payments: AdvanceOrderPayment[];
  revision: number;
  revisions?: AdvanceOrderRevision[];
  status: 'pending' | 'queued' | 'preparing' | 'ready' | 'completed' | 'cancelled';
  cancelReason?: string;
  /** The sale that handed it over; null again after that was voided. */
  transactionId?: string | null;
  createdBy?: string;
  createdAt: string;
}

/**
 * It still has to be handed over. Told by the sale and not by the state, which another till may have changed meanwhile:
 * nobody gets the same cake twice.
 */
export const isWaiting = ({ status, transactionId }: AdvanceOrder): boolean =>
  status !== 'cancelled' && !transactionId;

export const advanceOrders = declareRecords<AdvanceOrder>({
  name: 'advance_orders',
  domains: ['operations', 'customers'],
  columns: { is_waiting: isWaiting, ready_at: ({ readyAt }) => readyAt },
  indexes: ['branch_id, is_waiting, ready_at'],
  access: { ...readers.customers, add: ['pos.use'], change: ['pos.use'], remove: [], shares: 'sales' },
  cloud: wholeRecord({ table: 'korvel_advance_orders' }),
});
