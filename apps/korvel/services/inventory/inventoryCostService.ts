import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import type { InventoryMovement, MovementInput } from '@/apps/korvel/offline/inventory/records';
import {
  type CostingMethod,
  type InventoryCostPolicy,
  inventoryPolicies,
  type StoredCost,
  stockCosts,
} from '@/apps/korvel/offline/inventory/stockCosts';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import {
  inventoryKey,
  levelsOf,
  recordStock,
  type StockItem,
} from '@/apps/korvel/offline/inventory/stockLedger';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { weightedAverageCost } from '@/apps/korvel/services/sales/rules/unitRules';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { roundMoney } from '@/platform/values/money';

export type ReceivedGoods = MovementInput & { unitCost: number };

export interface InventoryCostState {
  costingMethod: CostingMethod;
  quantityOnHand: number;
  averageUnitCost: number;
  inventoryValue: number;
}

interface RecipePart extends StockItem {
  storageQuantity: number;
}

const idOf = ({ productId, variantId }: StockItem) => variantId || productId;

/** What a unit costs once these goods lie beside those that were there. */
function costAfter(
  method: CostingMethod,
  before: StoredCost | undefined,
  inStock: number,
  { quantityDelta, unitCost }: ReceivedGoods,
): number {
  const known = before?.averageUnitCost;
  // A receipt that is taken back changes no price.
  if (quantityDelta <= 0 || (method === 'standard' && known !== undefined)) return known ?? unitCost;
  if (method !== 'weighted_average') return unitCost;
  return weightedAverageCost({
    currentQuantity: known === undefined ? 0 : inStock,
    currentAverageCost: known ?? 0,
    receivedQuantity: quantityDelta,
    receivedUnitCost: unitCost,
  }).averageUnitCost;
}

/** What stock has cost, and what it is worth. */
export const inventoryCostService = {
  async getPolicy(scope: CatalogScope, together?: Together): Promise<InventoryCostPolicy> {
    const stored = await inventoryPolicies.get(scope, scope.branchId, together);
    return (
      stored ?? {
        id: scope.branchId,
        businessId: scope.businessId,
        branchId: scope.branchId,
        negativeStockRule: 'block',
        costingMethod: 'weighted_average',
        currency: 'PHP',
        updatedAt: '',
      }
    );
  },

  async savePolicy(policy: InventoryCostPolicy): Promise<InventoryCostPolicy> {
    await requireRight('inventory.manage');
    const [saved = policy] = await inventoryPolicies.save([policy]);
    return saved;
  },

  /**
   * Puts goods of one branch into stock, with what they have cost; or takes such a receipt back. Goods that are there
   * already, by their cause, change neither. Answers the new movements.
   */
  recordReceipt(goods: readonly ReceivedGoods[], together?: Together): Promise<InventoryMovement[]> {
    const [first] = goods;
    if (!first) return Promise.resolve([]);
    if (goods.some(({ unitCost }) => !(Number.isFinite(unitCost) && unitCost >= 0))) {
      return Promise.reject(new Error('Received quantity and unit cost are invalid.'));
    }
    return within(together, async (all) => {
      const { costingMethod } = await inventoryCostService.getPolicy(first, all);
      const stock = new Map(
        (await levelsOf(first, goods, all)).map((level) => [inventoryKey(level), level.quantity]),
      );
      const costs = new Map(
        (await stockCosts.getMany(first, goods.map(idOf), all)).map((cost) => [cost.id, cost]),
      );
      const recorded = await recordStock(
        goods.map(({ unitCost: _, ...movement }) => movement),
        all,
      );
      const isNew = new Set(
        recorded.map(({ sourceId, type, ...item }) => `${sourceId}:${type}:${inventoryKey(item)}`),
      );
      for (const received of goods) {
        const { businessId, branchId, sourceId, type } = received;
        if (!isNew.has(`${sourceId}:${type}:${inventoryKey(received)}`)) continue;
        const id = idOf(received);
        const inStock = stock.get(inventoryKey(received)) ?? 0;
        const averageUnitCost = costAfter(costingMethod, costs.get(id), inStock, received);
        costs.set(id, { id, businessId, branchId, averageUnitCost, costingMethod, updatedAt: '' });
        stock.set(inventoryKey(received), roundQuantity(inStock + received.quantityDelta));
      }
      const changed = new Set(recorded.map(idOf));
      await stockCosts.save(
        [...costs.values()].filter(({ id }) => changed.has(id)),
        all,
      );
      return recorded;
    });
  },

  /** Undefined for goods of which nobody has said what they cost. */
  async getState(
    scope: CatalogScope,
    item: StockItem,
    together?: Together,
  ): Promise<InventoryCostState | undefined> {
    const cost = await stockCosts.get(scope, idOf(item), together);
    const [level] = await levelsOf(scope, [item], together);
    if (!cost) return undefined;
    const quantityOnHand = level?.quantity ?? 0;
    const { averageUnitCost, costingMethod } = cost;
    const inventoryValue = roundMoney(Math.max(0, quantityOnHand) * averageUnitCost);
    return { costingMethod, quantityOnHand, averageUnitCost, inventoryValue };
  },

  /** What a recipe costs with the ingredients that are in stock. */
  async getRecipeCost(
    scope: CatalogScope,
    recipe: {
      components: readonly RecipePart[];
      modifierComponents?: readonly RecipePart[];
      yieldLossCost?: number;
    },
  ) {
    const { components, modifierComponents = [], yieldLossCost = 0 } = recipe;
    const costs = new Map(
      (await stockCosts.getMany(scope, [...components, ...modifierComponents].map(idOf))).map((cost) => [
        cost.id,
        cost.averageUnitCost,
      ]),
    );
    const costOf = (parts: readonly RecipePart[]) =>
      parts.reduce((sum, part) => sum + part.storageQuantity * (costs.get(idOf(part)) ?? 0), 0);
    const [ingredientCost, modifierCost] = [costOf(components), costOf(modifierComponents)];
    return {
      ingredientCost,
      modifierCost,
      yieldLossCost,
      totalCost: ingredientCost + modifierCost + yieldLossCost,
    };
  },
};
