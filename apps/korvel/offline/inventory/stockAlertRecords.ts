import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

export type StockAlertMode = 'fixed_quantity' | 'percentage';

/**
 * Says from which stock on an item counts as low. Its id is the item's: of the variant, else of the product.
 */
export interface StockAlert extends BusinessRecord {
  branchId: string;
  mode: StockAlertMode;
  /** A quantity, or a part of the most that was ever in stock. */
  value: number;
}

/** The alert for whatever has none of its own. */
export const USUAL_ALERT: Pick<StockAlert, 'mode' | 'value'> = { mode: 'fixed_quantity', value: 10 };

export const stockAlerts = declareRecords<StockAlert>({
  name: 'stock_alerts',
  columns: { mode: ({ mode }) => mode, amount: ({ value }) => value },
  domains: ['inventory'],
  access: {
    ...readers.inventory,
    // The alert is set in the form of the goods.
    add: ['inventory.adjust', 'products.create', 'products.edit'],
    change: ['inventory.adjust', 'products.create', 'products.edit'],
    remove: ['inventory.adjust'],
  },
  cloud: { table: 'korvel_stock_alerts', ...sameFields(['mode', 'value']) },
});
