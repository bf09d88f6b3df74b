import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { StoredPurchaseOrder } from './records';
import { BUYERS } from './supplierRecords';

export const purchaseOrders = declareRecords<StoredPurchaseOrder>({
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
