import {
  type InventoryCostPolicy,
  inventoryPolicies,
  policyOf,
} from '@/apps/korvel/offline/inventory/inventoryPolicyRecords';
import { levelsOf, recordStock, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CostingMethod, InventoryMovement, MovementInput } from '@/apps/korvel/offline/inventory/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { roundMoney } from '@/platform/values/money';

export type ReceivedGoods = MovementInput & { unitCost: number };

export interface InventoryCostState {
  costingMethod: CostingMethod;
  quantityOnHand: number;
  averageUnitCost: number;
  inventoryValue: number;
}

/** Answers what stock has cost, and what it is worth. */
export const inventoryCostService = {
  async savePolicy(policy: InventoryCostPolicy): Promise<InventoryCostPolicy> {
    await requireRight('inventory.manage');
    const [saved = policy] = await inventoryPolicies.save([policy]);
    return saved;
  },

  /**
   * Puts goods of one branch into stock, with what they have cost. Goods that are there already, by their cause, change
   * neither. Answers the new movements.
   */
  recordReceipt(goods: readonly ReceivedGoods[], together?: Together): Promise<InventoryMovement[]> {
    if (
      goods.some(
        ({ quantityDelta, unitCost }) => !(quantityDelta > 0 && unitCost >= 0 && unitCost < Infinity),
      )
    ) {
      return Promise.reject(new Error('Received quantity and unit cost are invalid.'));
    }
    return recordStock(goods, together);
  },

  /** Undefined for goods of which nobody has said what they cost. */
  async getState(
    scope: BranchScope,
    item: StockItem,
    together?: Together,
  ): Promise<InventoryCostState | undefined> {
    const [level] = await levelsOf(scope, [item], together);
    if (!level?.cost) return undefined;
    const { costingMethod } = await policyOf(scope, together);
    const { quantity: quantityOnHand, cost } = level;
    const inventoryValue = roundMoney(Math.max(0, quantityOnHand) * cost.unit);
    return { costingMethod, quantityOnHand, averageUnitCost: cost.unit, inventoryValue };
  },
};
