import { type BusinessRecord, declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** "standard": what was set first stays, whatever a delivery costs. */
export type CostingMethod = 'weighted_average' | 'standard' | 'last_cost';

/** How a branch deals with short stock, and what its stock is worth. Its id is the branch's. */
export interface InventoryCostPolicy extends BusinessRecord {
  branchId: string;
  negativeStockRule: 'block' | 'allow_with_manager_override' | 'allow';
  costingMethod: CostingMethod;
  currency: string;
}

/** What a unit in stock has cost. Its id is the item's; how much there is, the stock itself says. */
export interface StoredCost extends BusinessRecord {
  branchId: string;
  averageUnitCost: number;
  costingMethod: CostingMethod;
}

export const inventoryPolicies = declareRecords<InventoryCostPolicy>({
  name: 'inventory_policies',
  domains: ['inventory'],
  survivesReset: true,
  access: { ...readers.inventory, add: ['inventory.manage'], change: ['inventory.manage'], remove: [] },
  cloud: {
    table: 'korvel_inventory_policies',
    ...sameFields(['negative_stock_rule', 'costing_method', 'currency']),
  },
});

export const stockCosts = declareRecords<StoredCost>({
  name: 'stock_costs',
  domains: ['inventory', 'reports'],
  access: {
    ...readers.inventory,
    add: ['inventory.adjust', 'purchase_orders.manage', 'purchase_orders.create'],
    change: ['inventory.adjust', 'purchase_orders.manage', 'purchase_orders.create'],
    remove: ['inventory.adjust'],
  },
  cloud: {
    table: 'korvel_inventory_costs',
    ...sameFields(['average_unit_cost', 'costing_method']),
  },
});
