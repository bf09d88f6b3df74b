/*
 * Gives a food service branch choices for its dishes and, for a cafe, recipes with stock behind
 * them. offerSome saves the modifier groups first and then links dishes to them by their fixed
 * ids. cookSome follows for a cafe only and looks up its drinks by name in the same list of goods.
 * Other kinds of business are left untouched.
 */
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { menuItems, modifierGroups } from '@/apps/korvel/offline/editions/editionRecords';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import {
  createRecipeVersion,
  listRecipes,
  saveUnitConversion,
} from '@/apps/korvel/services/inventory/recipes/recipeService';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';

/** Something to choose of the first dishes: what a guest is asked at the till. */
export async function offerSome(
  scope: BranchScope,
  vertical: BusinessVerticalId,
  goods: readonly CatalogItem[],
): Promise<void> {
  if (!isFoodService(vertical)) return;
  const { businessId } = scope;
  // The name doubles as the id, so names must differ within a group. A Large with Extra rice adds
  // 20 + 15 = 35 to the price.
  const option = (name: string, priceDelta: number) => ({ id: name, name, priceDelta });
  const group = { businessId, updatedAt: '', active: true };
  await modifierGroups.save([
    {
      ...group,
      id: 'look-size',
      name: 'Size',
      selection: 'single',
      required: true,
      options: [option('Regular', 0), option('Large', 20)],
    },
    {
      ...group,
      id: 'look-extras',
      name: 'Add-ons',
      selection: 'multiple',
      maxSelections: 2,
      options: [option('Extra rice', 15), option('Extra sauce', 5), option('No onions', 0)],
    },
  ]);
  const dishes = goods.filter(({ itemKind }) => itemKind === 'menu_item');
  // The first eight dishes get a record under their own product id. Index 0, 3 and 6 go to the
  // bar, since the remainder 0 counts as false; the other five go to the kitchen.
  await menuItems.save(
    dishes.slice(0, 8).map(({ productId }, index) => ({
      ...group,
      id: productId,
      preparationStation: index % 3 ? 'kitchen' : 'bar',
      modifierGroupIds: ['look-size', 'look-extras'],
    })),
  );
  if (vertical === 'cafe') await cookSome(scope, goods);
}

/** Two drinks know what they are made of. For one of them the cocoa has run out. */
async function cookSome(scope: BranchScope, goods: readonly CatalogItem[]): Promise<void> {
  // Matches the beginning of a name and takes the first hit, so a size or weight after the name
  // does no harm.
  const idOf = (name: string) => goods.find((item) => item.name.startsWith(name))?.productId;
  const [latte, mocha, beans] = ['Café Latte', 'Café Mocha', 'House Blend Beans'].map(idOf);
  // All three goods must exist, and a latte that has a recipe already ends the work before a
  // second Cocoa Powder is created.
  if (!latte || !mocha || !beans || (await listRecipes(scope, latte)).length > 0) return;
  const supply = { ...scope, name: 'Cocoa Powder', categoryId: '', unit: 'pack', sellingPrice: 0 };
  const { id: cocoa } = await createProduct(supply);
  for (const itemId of [beans, cocoa]) {
    // Recipes count in grams while the goods are kept in packs. At 500 g a pack, 18 g of beans is
    // 0.036 pack and 20 g of cocoa is 0.04.
    await saveUnitConversion({ ...scope, itemId, fromUnit: 'pack', toUnit: 'g', multiplier: 500 });
  }
  const part = (ingredientProductId: string, ingredientName: string, quantity: number) => {
    return { ingredientProductId, ingredientName, quantity, unit: 'g' };
  };
  const shot = part(beans, 'House Blend Beans', 18);
  await createRecipeVersion({ ...scope, menuProductId: latte, components: [shot] });
  const components = [shot, part(cocoa, supply.name, 20)];
  await createRecipeVersion({ ...scope, menuProductId: mocha, components });
  const used = { ...scope, productId: cocoa, sourceId: 'seed' };
  // Two packs come in and two are written off, so these entries add up to 0 and the mocha lacks an
  // ingredient. The latte uses beans alone and isn't affected.
  await recordStock([
    { ...used, type: 'initial_stock', quantityDelta: 2 },
    { ...used, type: 'wastage', quantityDelta: -2 },
  ]);
}
