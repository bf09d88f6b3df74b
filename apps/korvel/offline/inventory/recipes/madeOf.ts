import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { menuItems } from '@/apps/korvel/offline/editions/editionRecords';
import { inventoryKey } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SoldGoods, Use } from '@/apps/korvel/offline/pos/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { recipeInForce } from './recipeInForce';
import { recipes } from './recipeRecords';
import { readStocked } from './stockedItems';
import type { RecipeVersion } from './types';
import { itemOf, usesOfDish } from './uses';

export type MadeLine = Pick<
  SoldGoods,
  'productId' | 'variantId' | 'inventoryPolicy' | 'itemKind' | 'modifiers'
>;

/** Whether a recipe says what stock the line takes. */
const isMade = ({ inventoryPolicy, itemKind }: MadeLine): boolean =>
  inventoryPolicy === 'recipe' || (itemKind === 'service' && (inventoryPolicy ?? 'direct') !== 'direct');

/** A size of which nobody has said how it is made, as of a service, is made like the first. */
export function recipeOfLine(
  { productId, variantId }: Pick<MadeLine, 'productId' | 'variantId'>,
  versions: readonly RecipeVersion[],
  at: string,
): RecipeVersion | undefined {
  const ofProduct = versions.filter(({ menuProductId }) => menuProductId === productId);
  const of = (size: string) =>
    recipeInForce(
      ofProduct.filter(({ menuVariantId }) => (menuVariantId ?? '') === size),
      at,
    );
  return of(variantId ?? '') ?? of('');
}

const isPackage = ({ itemKind }: MadeLine) => itemKind === 'package';

/** A package uses up what its services do. */
async function withPackages(
  scope: BranchScope,
  lines: readonly MadeLine[],
  together?: Together,
): ReturnType<typeof madeOf> {
  const ids = lines.filter(isPackage).map(({ productId }) => productId);
  const packages = new Map((await products.getMany(scope, ids, together)).map((each) => [each.id, each]));
  const partsOf = (line: MadeLine): MadeLine[] =>
    isPackage(line)
      ? (packages.get(line.productId)?.packageServiceIds ?? []).map((productId) => ({
          productId,
          itemKind: 'service' as const,
          inventoryPolicy: 'none' as const,
        }))
      : [line];
  const parts = lines.map(partsOf);
  const made = await madeOf(scope, parts.flat(), together);
  return lines.map((line, index) => {
    const own = made.splice(0, parts[index]?.length ?? 0);
    if (!isPackage(line)) return own[0];
    // Each item leaves the stock once for a line, with the sum of its uses.
    const uses = new Map<string, Use>();
    for (const use of own.flatMap((part) => part?.uses ?? [])) {
      const quantity = use.quantity + (uses.get(inventoryKey(use))?.quantity ?? 0);
      uses.set(inventoryKey(use), { ...use, quantity });
    }
    return uses.size > 0 ? { uses: [...uses.values()] } : undefined;
  });
}

/**
 * Answers what one of each line takes out of stock now, with what the guest chose. What is prepared ahead
 * takes a serving of itself: its ingredients left when it was made. Undefined for what takes nothing, or lies
 * in stock itself.
 */
export async function madeOf(
  { businessId, branchId }: BranchScope,
  lines: readonly MadeLine[],
  together?: Together,
): Promise<Array<{ uses: Use[]; recipeId?: string } | undefined>> {
  if (lines.some(isPackage)) return withPackages({ businessId, branchId }, lines, together);
  const made = lines.filter(isMade);
  if (made.length === 0) return lines.map(() => undefined);
  const at = new Date().toISOString();
  const ids = [...new Set(made.map(({ productId }) => productId))];
  const versions = await recipes.find(
    { businessId },
    { where: `product IN (${placeholders(ids.length)})`, params: ids },
    together,
  );
  const ahead = new Set(
    (await menuItems.getMany({ businessId }, ids, together)).flatMap(({ id, preparationMode }) =>
      preparationMode === 'batch_prepared' ? id : [],
    ),
  );
  const changesOf = ({ modifiers = [] }: MadeLine) =>
    modifiers.flatMap(({ recipeDeltas = [] }) => recipeDeltas);
  const stock = await readStocked(
    { businessId, branchId },
    [
      ...[...versions.flatMap(({ components }) => components), ...made.flatMap(changesOf)].map(itemOf),
      ...made,
    ],
    together,
  );
  return lines.map((line) => {
    if (!isMade(line)) return undefined;
    const { productId, variantId } = line;
    if (ahead.has(productId)) {
      const { unitCost } = stock(line);
      return { uses: [{ productId, ...(variantId && { variantId }), quantity: 1, unitCost }] };
    }
    const recipe = recipeOfLine(line, versions, at);
    return recipe && { uses: usesOfDish(recipe, changesOf(line), stock), recipeId: recipe.id };
  });
}
