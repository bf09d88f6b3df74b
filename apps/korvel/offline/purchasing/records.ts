import type { BranchOwned } from '@/apps/korvel/offline/store/branchOwned';

// Stand-in: what the caches need to know of these records. Their services add the rest.

interface PurchasingRecord extends BranchOwned {
  id: string;
}

export type Bill = PurchasingRecord;
export type BillAuditRecord = PurchasingRecord;
export type ExpenseCategory = PurchasingRecord;
export type Expense = PurchasingRecord;
export type PurchaseOrder = PurchasingRecord;

export interface Supplier extends PurchasingRecord {
  name: string;
  phone?: string;
  status: string;
  isDefault?: boolean;
}

export interface PurchaseOrderEvent {
  id: string;
}

/** A cloud operation that still has to be done for an order. */
export interface PurchaseOrderOperation {
  id: string;
  purchaseOrderId: string;
}
