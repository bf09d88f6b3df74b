import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { Access } from '@/apps/korvel/offline/store/kindOptions';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** "needs_review": something differs from what the books say. */
export type StockCountStatus = 'draft' | 'submitted_for_review' | 'needs_review' | 'approved' | 'rejected';

/** One walk along the shelves, with a `StockCountItem` for each item. */
export interface StockCount extends BusinessRecord {
  branchId: string;
  countNumber: string;
  status: StockCountStatus;
  createdAt: string;
  createdBy?: string;
  submittedAt?: string;
  reviewedAt?: string;
  reviewedBy?: string;
  /** How many items the decision was about. */
  reviewedItems?: number;
  /** The owner's note, or why the count was rejected. */
  reviewReason?: string;
  /** The goods whose stock stayed as it was: they were counted in a unit of which nobody knows how many of today's it is. */
  countAgain?: string[];
}

/** The count of one item. */
export interface StockCountItem extends BusinessRecord {
  branchId: string;
  stockCountId: string;
  productId: string;
  variantId?: string;
  productName: string;
  unit: string;
  /**
   * The stock in the books at the moment of counting: sales before and after it change nothing about the
   * difference.
   */
  systemStock: number;
  /** The sum of the books by then, where it says nothing of the stock: nobody had counted the goods, and some were sold. */
  soldUncounted?: number;
  actualStock: number;
  variance: number;
  reason?: string;
  countedAt: string;
  countedBy?: string;
}

const access: Access = {
  ...readers.inventory,
  add: ['stock_count.manage'],
  change: ['stock_count.manage'],
  remove: ['stock_count.manage'],
};

export const stockCounts = declareRecords<StockCount>({
  name: 'stock_counts',
  columns: { created_at: ({ createdAt }) => createdAt, status: ({ status }) => status },
  indexes: ['branch_id, created_at'],
  domains: ['stock_counts'],
  access,
  cloud: wholeRecord({ table: 'korvel_stock_counts' }),
});

export const stockCountItems = declareRecords<StockCountItem>({
  name: 'stock_count_items',
  columns: {
    count_id: ({ stockCountId }) => stockCountId,
    item: ({ productId, variantId }) => variantId || productId,
    product_name: ({ productName }) => productName,
    differs: ({ variance }) => variance !== 0,
  },
  indexes: ['count_id, item', 'count_id, product_name', 'count_id, differs'],
  domains: ['stock_counts'],
  access,
  cloud: wholeRecord({ table: 'korvel_stock_count_lines' }),
});
