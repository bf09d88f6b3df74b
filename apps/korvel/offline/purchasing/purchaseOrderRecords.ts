import {
  type BusinessRecord,
  declareRecords,
  type Item,
  wholeRecord,
} from '@/apps/korvel/offline/store/recordKinds';
import { BUYERS } from './supplierRecords';

/** Goods as they are ordered. What has arrived of them and whom they are for stands in lists of its own. */
export interface PurchaseLine {
  productId: string;
  variantId?: string;
  productName: string;
  /** "specified": named on this order alone, so that its arrival moves no stock. */
  catalogSource: 'inventory' | 'specified';
  orderedQty: number;
  orderedMeters?: number;
  lengthPerUnitM?: number;
  weightPerUnitKg?: number;
  orderedWeightKg?: number;
  /** Null: still to be confirmed. */
  unitCost: number | null;
  unit: string;
  purchasePackName?: string;
  purchasePackQuantity?: number;
  purchasePackCost?: number;
  baseUnitQuantity?: number;
  productColor?: string;
  itemCode?: string;
  remarks?: string;
}

/** Pieces of a line that a customer gets. */
export interface Reservation {
  lineId: string;
  customerId?: string;
  customerName: string;
  orderId?: string;
  orderNumber?: string;
  quantity: number;
  meters?: number;
  labelColor: string;
}

/** Pieces are numbered as they arrive, so that a delivery that two devices confirm has arrived once. */
export interface Arrival {
  lineId: string;
  from: number;
  to: number;
  meters?: number;
  reservationId?: string;
  isUndone?: true;
  note?: string;
}

export interface PurchaseDetails {
  stage: 'draft' | 'sent' | 'cancelled' | 'closed';
  supplierId: string;
  supplierName: string;
  supplierAddress: string;
  supplierPhone: string;
  supplierEmail: string;
  deliverToName: string;
  deliverToAddress: string;
  deliverToPhone: string;
  deliverToEmail: string;
  reference: string;
  projectId: string;
  projectName: string;
  poDate: string;
  expectedDate: string;
  notes: string;
  expenseId: string;
  expenseDeductedCash: boolean;
  paidBy: string;
  paymentMethod: string;
  paymentNotes: string;
  remittanceDeductionId: string;
  /** Of a handover: it was taken back. */
  undone: true;
}

export interface PurchaseOrder extends BusinessRecord {
  branchId: string;
  poNumber: string;
  /** Of the branch, when the order was made: nothing of before a reset comes back. */
  resetEpoch: number;
  createdAt: string;
  /** Of those in one place the last stands: the id of the first. */
  lines: Array<Item & PurchaseLine & { place?: string }>;
  reservations: Array<Item & Reservation & { place?: string }>;
  arrivals: Array<Item & Arrival>;
  handovers: Array<Item & { reservationId: string; quantity: number }>;
  /** Null clears a field. `of`: what it is about; absent: the order. */
  changes: Array<
    Item & { of?: string[]; set: { [Name in keyof PurchaseDetails]?: PurchaseDetails[Name] | null } }
  >;
}

export const purchaseOrders = declareRecords<PurchaseOrder>({
  name: 'purchase_orders',
  columns: { created_at: ({ createdAt }) => createdAt },
  indexes: ['branch_id, created_at'],
  domains: ['purchase_orders'],
  access: {
    dataset: 'purchasing',
    read: BUYERS,
    add: BUYERS,
    change: BUYERS,
    remove: ['purchase_orders.delete'],
    shares: 'purchases',
  },
  grows: {
    lines: 'change',
    reservations: ['purchase_orders.manage'],
    arrivals: ['purchase_orders.manage'],
    handovers: ['purchase_orders.manage'],
    changes: {
      stage: ['purchase_orders.manage'],
      expenseId: ['purchase_orders.manage'],
      expenseDeductedCash: ['purchase_orders.manage'],
      paidBy: ['purchase_orders.manage'],
      paymentMethod: ['purchase_orders.manage'],
      paymentNotes: ['purchase_orders.manage'],
      remittanceDeductionId: ['purchase_orders.manage'],
      undone: ['purchase_orders.manage'],
    },
  },
  cloud: wholeRecord({ table: 'korvel_purchase_orders' }),
});
