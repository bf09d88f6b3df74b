import type { CashSource } from '@/apps/korvel/offline/purchasing/types';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** Supplies that were bought at the market. Their goods are a movement of the stock, whose cause is the record's id. */
export interface Replenishment extends BusinessRecord {
  branchId: string;
  productId: string;
  variantId?: string;
  productName: string;
  quantity: number;
  unit: string;
  unitCost: number;
  totalCost: number;
  supplierName?: string;
  /** Where the money came from. */
  paymentSource?: CashSource;
  purchaseOrderReference?: string;
  marketRun: 'morning' | 'afternoon' | 'other';
  createdBy?: string;
  createdAt: string;
}

export const replenishments = declareRecords<Replenishment>({
  name: 'replenishments',
  domains: ['operations', 'inventory'],
  columns: { created_at: ({ createdAt }) => createdAt },
  indexes: ['branch_id, created_at'],
  isWritten: 'once',
  access: {
    ...readers.food_service,
    add: ['inventory.adjust'],
    change: [],
    remove: ['inventory.adjust'],
    shares: 'sales',
  },
  cloud: wholeRecord({ table: 'korvel_replenishments' }),
});
