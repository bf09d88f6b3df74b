import { getLocalProductsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import { menuItems } from '@/apps/korvel/offline/editions/editionRecords';
import type { ProductionBatch } from '@/apps/korvel/offline/inventory/recipes/productionBatchRecords';
import { recipeInForce } from '@/apps/korvel/offline/inventory/recipes/recipeInForce';
import { recipes } from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import type { RecipeVersion } from '@/apps/korvel/offline/inventory/recipes/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type NewBatch,
  startProductionBatch,
} from '@/apps/korvel/services/inventory/recipes/productionBatches';
import { setPreparationMode } from './menuService';

/** A dish, or one size of it, that can be cooked before anybody orders it. */
export interface CookableDish extends Pick<NewBatch, 'menuProductId' | 'menuVariantId' | 'menuName'> {
  /** The product's id, or that of its size. */
  id: string;
  categoryName: string;
  station: string;
  /** The dish is sold from its servings already. */
  isCookedAhead: boolean;
}

/** The dishes with a recipe in force; what is cooked ahead already comes first. */
export async function cookableDishes(scope: BranchScope): Promise<CookableDish[]> {
  const { businessId } = scope;
  const bySize = new Map<string, RecipeVersion[]>();
  for (const version of await recipes.find({ businessId })) {
    const id = version.menuVariantId || version.menuProductId;
    bySize.set(id, [...(bySize.get(id) ?? []), version]);
  }
  const now = new Date().toISOString();
  const made = new Map(
    [...bySize].flatMap(([id, versions]) => {
      const recipe = recipeInForce(versions, now);
      return recipe ? [[id, recipe.menuProductId] as const] : [];
    }),
  );
  const found = await getLocalProductsByIds(scope, [...made.values()]);
  const menu = new Map((await menuItems.find({ businessId })).map((item) => [item.id, item]));
  const dishes = found.flatMap(({ id, productId, variantId, ...item }): CookableDish[] => {
    // One that is sold by weight keeps its recipe for later.
    const isMade = item.inventoryPolicy === 'recipe' && item.itemKind !== 'service';
    if (!made.has(id) || item.status !== 'active' || !isMade) return [];
    const { name, categoryName } = item;
    const { preparationStation: station = 'kitchen', preparationMode } = menu.get(productId) ?? {};
    const isCookedAhead = preparationMode === 'batch_prepared';
    return [
      {
        id,
        menuProductId: productId,
        menuVariantId: variantId,
        menuName: name,
        categoryName,
        station,
        isCookedAhead,
      },
    ];
  });
  return dishes.sort(
    (a, b) => Number(b.isCookedAhead) - Number(a.isCookedAhead) || a.menuName.localeCompare(b.menuName),
  );
}

/**
 * Cooks a dish ahead. From then on it is sold from its servings: one that was made to order would take its ingredients a second
 * time when somebody orders it.
 */
export const cookAhead = (batch: NewBatch): Promise<ProductionBatch> =>
  writeTogether(async (together) => {
    const made = await startProductionBatch(batch, together);
    await setPreparationMode(batch, batch.menuProductId, 'batch_prepared', together);
    return made;
  });
