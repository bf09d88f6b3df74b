import { type BusinessRecord, declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';

/** A record of one branch. Its further fields belong to the service that writes it. */
interface KitchenRecord extends BusinessRecord {
  branchId: string;
  createdAt?: string;
  [field: string]: unknown;
}

export interface OperationalOrderLine {
  id: string;
  status?: string;
  [field: string]: unknown;
}

/** A kitchen or table order. */
export interface OperationalOrder extends KitchenRecord {
  orderNumber?: string;
  status?: 'draft' | 'sent' | 'preparing' | 'ready' | 'served' | 'billed' | 'paid' | 'cancelled';
  lines?: OperationalOrderLine[];
}

/** One station's ticket of an order. */
export interface PreparationTicket extends KitchenRecord {
  orderId?: string;
  status?: 'queued' | 'preparing' | 'ready' | 'picked_up' | 'completed' | 'cancelled';
}

/** What one line of an order took of the stock, or gave back. */
export interface ConsumptionEvent extends KitchenRecord {
  orderId?: string;
}

/** Kitchen devices wait for them: they go up before anything else. */
const FIRST = 5;

export const operationalOrders = declareRecords<OperationalOrder>({
  name: 'operational_orders',
  domains: ['operations', 'reports'],
  columns: {
    order_number: (order) => order.orderNumber,
    status: (order) => order.status,
    created_at: (order) => order.createdAt,
  },
  indexes: ['branch_id, created_at', 'branch_id, status, created_at', 'branch_id, order_number'],
  cloud: wholeRecord({ table: 'korvel_operational_orders', dataset: 'food_service', order: FIRST }),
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
  cloud: wholeRecord({ table: 'korvel_preparation_tickets', dataset: 'food_service', order: FIRST }),
});

export const consumptionEvents = declareRecords<ConsumptionEvent>({
  name: 'consumption_events',
  domains: ['operations', 'reports', 'inventory'],
  columns: {
    order_id: (event) => event.orderId,
    created_at: (event) => event.createdAt,
  },
  indexes: ['order_id', 'branch_id, created_at'],
  cloud: wholeRecord({ table: 'korvel_consumption_events', dataset: 'food_service', order: FIRST + 1 }),
});
