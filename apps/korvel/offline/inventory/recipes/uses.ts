import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { inventoryKey, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { UnitFact } from '@/apps/korvel/offline/inventory/unitRules';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { Use } from '@/apps/korvel/offline/pos/types';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import { roundMoney } from '@/platform/values/money';
import type { Ingredient, ModifierRecipeDelta, RecipeVersion } from './types';

/** The facts about an ingredient in stock. */
export interface Stocked {
  /** The unit in which its stock is counted. */
  unit: string;
  facts: readonly UnitFact[];
  unitCost?: number;
}

export const itemOf = ({
  ingredientProductId,
  ingredientVariantId,
}: Pick<Ingredient, 'ingredientProductId' | 'ingredientVariantId'>): StockItem => ({
  productId: ingredientProductId,
  ...(ingredientVariantId && { variantId: ingredientVariantId }),
});

/**
 * Works out what one dish takes out of stock. The components make `yieldQuantity` dishes; what a guest adds
 * or leaves out is of one. An ingredient whose unit says nothing about its stock is left out: nobody at the
 * till could put that right.
 */
export function usesOfDish(
  { yieldQuantity, components }: Pick<RecipeVersion, 'yieldQuantity' | 'components'>,
  choices: readonly ModifierRecipeDelta[],
  stock: (item: StockItem) => Stocked,
): Use[] {
  const inStock = (part: Ingredient) => {
    const { unit, facts } = stock(itemOf(part));
    return part.quantity * (unitsIn(part.unit, unit, facts) ?? 0);
  };
  const parts = new Map<string, { item: StockItem; quantity: number; wastage: number }>();
  const change = (part: Ingredient, quantity: number, wastage = 0) => {
    const item = itemOf(part);
    const known = parts.get(inventoryKey(item));
    const sum = (known?.quantity ?? 0) + quantity;
    if (sum > 1e-9)
      parts.set(inventoryKey(item), { item, quantity: sum, wastage: known?.wastage ?? wastage });
    else parts.delete(inventoryKey(item));
  };
  for (const part of components) {
    change(part, inStock(part) / Math.max(yieldQuantity, 1e-6), Math.max(0, part.wastagePercent ?? 0) / 100);
  }
  for (const choice of choices) {
    const {
      operation,
      replacesIngredientProductId: productId,
      replacesIngredientVariantId: variantId,
    } = choice;
    if (operation === 'replace' && productId) parts.delete(inventoryKey({ productId, variantId }));
    change(choice, operation === 'remove' ? -inStock(choice) : inStock(choice));
  }
  return [...parts.values()].map(({ item, quantity, wastage }) => {
    const { unit, unitCost } = stock(item);
    return {
      ...item,
      quantity: quantity * (1 + wastage),
      ...(unit && { unit }),
      ...(unitCost !== undefined && { unitCost }),
    };
  });
}

type Sold = Pick<
  TransactionItem,
  'productId' | 'variantId' | 'qty' | 'inventoryPolicy' | 'baseQuantity' | 'baseUnit' | 'unitCost' | 'uses'
>;

/** Goods that leave the stock themselves, not the ingredients of a recipe. */
export const isDirect = ({ inventoryPolicy = 'direct' }: Pick<Sold, 'inventoryPolicy'>): boolean =>
  inventoryPolicy === 'direct';

/** All that a line takes out of stock. Nothing is looked up: each device, and the void next week, comes to the same. */
export function takenBy(line: Sold): Use[] {
  const { productId, variantId, qty, unitCost, uses = [], baseQuantity = qty } = line;
  if (!isDirect(line)) return uses.map((use) => ({ ...use, quantity: roundQuantity(use.quantity * qty) }));
  return [
    {
      productId,
      variantId: variantId || undefined,
      unitCost,
      quantity: roundQuantity(baseQuantity),
      unit: line.baseUnit,
    },
  ];
}

/** The cost of one dish or service; undefined where nobody has said what any of it costs. */
export function costOfUses(uses: readonly Use[] = []): number | undefined {
  const known = uses.flatMap(({ quantity, unitCost }) => (unitCost === undefined ? [] : quantity * unitCost));
  return known.length > 0 ? known.reduce((sum, cost) => sum + cost, 0) : undefined;
}

/**
 * The cost of a line to the shop; undefined where nobody has said. A sale that pays an order knows the cost
 * of its dishes, not what is in them.
 */
export function costOfLine({ uses, unitCost, qty, baseQuantity = qty }: Sold): number | undefined {
  const ofUses = costOfUses(uses);
  if (ofUses !== undefined) return roundMoney(ofUses * qty);
  return unitCost === undefined ? undefined : roundMoney(unitCost * baseQuantity);
}
