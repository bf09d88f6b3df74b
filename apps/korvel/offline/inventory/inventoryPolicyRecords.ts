import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readers } from '@/apps/korvel/offline/sync/readers';
import type { CostingMethod } from './types';

/** How a branch deals with short stock, and what its stock is worth. Its id is the branch's. */
export interface InventoryCostPolicy extends BusinessRecord {
  branchId: string;
  negativeStockRule: 'block' | 'allow_with_manager_override' | 'allow';
  costingMethod: CostingMethod;
  currency: string;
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

export const policyOf = async (
  { businessId, branchId }: BranchScope,
  together?: Together,
): Promise<InventoryCostPolicy> =>
  (await inventoryPolicies.get({ businessId }, branchId, together)) ?? {
    id: branchId,
    businessId,
    branchId,
    negativeStockRule: 'block',
    costingMethod: 'weighted_average',
    currency: 'PHP',
    updatedAt: '',
  };
