import { type BusinessRecord, declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';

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
  cloud: {
    table: 'korvel_inventory_policies',
    dataset: 'inventory',
    ...sameFields(['negative_stock_rule', 'costing_method', 'currency']),
  },
});

export const stockCosts = declareRecords<StoredCost>({
  name: 'stock_costs',
  domains: ['inventory', 'reports'],
  cloud: {
    table: 'korvel_inventory_costs',
    dataset: 'inventory',
    ...sameFields(['average_unit_cost', 'costing_method']),
  },
});
