import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { type EditionRecord, recipes } from '@/apps/korvel/offline/editions/editionRecords';
import type { Use } from '@/apps/korvel/offline/pos/records';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';

/** Goods that a service uses up: so many units last for so many services. */
export interface ServiceConsumable {
  productId: string;
  variantId?: string;
  name: string;
  unit: string;
  quantity: number;
  serves: number;
}

/** As the kitchens' recipes have it, with what somebody typed beside it. */
interface RecipeComponent {
  id: string;
  ingredientProductId: string;
  ingredientVariantId?: string;
  ingredientName: string;
  /** Of one service. */
  quantity: number;
  unit: string;
  enteredQuantity?: number;
  enteredServes?: number;
}

interface ServiceRecipe extends EditionRecord {
  branchId: string;
  menuProductId: string;
  sizeLabel: string;
  version: number;
  active: boolean;
  effectiveFrom: string;
  components: RecipeComponent[];
}

const SIZE = 'Standard service';

const isOfService = (recipe: EditionRecord): recipe is ServiceRecipe => recipe.sizeLabel === SIZE;

async function activeRecipes(scope: CatalogScope, together?: Together): Promise<ServiceRecipe[]> {
  const found = await recipes.find({ businessId: scope.businessId, branchId: scope.branchId }, {}, together);
  // Two devices that were apart may each have set up one: the newest holds.
  return found
    .filter(isOfService)
    .filter(({ active }) => active)
    .sort((a, b) => b.effectiveFrom.localeCompare(a.effectiveFrom));
}

export async function readServiceConsumables(
  scope: CatalogScope,
  serviceId: string,
): Promise<ServiceConsumable[]> {
  const recipe = (await activeRecipes(scope)).find(({ menuProductId }) => menuProductId === serviceId);
  return (recipe?.components ?? []).map((component) => ({
    productId: component.ingredientProductId,
    variantId: component.ingredientVariantId,
    name: component.ingredientName,
    unit: component.unit,
    quantity: component.enteredQuantity ?? component.quantity,
    serves: component.enteredServes ?? 1,
  }));
}

/** Each change is a version of its own: what earlier services used stays known. */
export async function saveServiceConsumables(
  { businessId, branchId }: CatalogScope,
  serviceId: string,
  consumables: readonly ServiceConsumable[],
): Promise<void> {
  const { userId: createdBy } = await requireRight('products.edit');
  if (consumables.some(({ quantity, serves }) => !(quantity > 0 && serves > 0))) {
    throw new UserActionError('Enter how many units last for how many services.');
  }
  await writeTogether(async (together) => {
    const scope = { businessId, branchId };
    const known = (await recipes.find(scope, {}, together))
      .filter(isOfService)
      .filter(({ menuProductId }) => menuProductId === serviceId);
    const now = new Date().toISOString();
    const retired = known
      .filter(({ active }) => active)
      .map((recipe) => ({ ...recipe, active: false, effectiveTo: now }));
    const next: ServiceRecipe = {
      id: newUuid(),
      ...scope,
      menuProductId: serviceId,
      sizeLabel: SIZE,
      version: Math.max(0, ...known.map(({ version }) => version)) + 1,
      yieldQuantity: 1,
      active: true,
      status: 'active',
      effectiveFrom: now,
      createdAt: now,
      createdBy,
      updatedAt: '',
      components: consumables.map(({ productId, variantId, name, unit, quantity, serves }) => ({
        id: newUuid(),
        ingredientProductId: productId,
        ingredientVariantId: variantId,
        ingredientName: name,
        quantity: quantity / serves,
        unit,
        enteredQuantity: quantity,
        enteredServes: serves,
      })),
    };
    await recipes.save([...retired, ...(consumables.length > 0 ? [next] : [])], together);
  });
}

/** What one of each service uses up, by the service. */
export async function usesOfServices(
  scope: CatalogScope,
  together: Together,
): Promise<ReadonlyMap<string, Use[]>> {
  const found = await activeRecipes(scope, together);
  return new Map(
    found.reverse().map(({ menuProductId, components }) => [
      menuProductId,
      components.map(({ ingredientProductId: productId, ingredientVariantId: variantId, quantity }) => ({
        productId,
        variantId,
        quantity,
      })),
    ]),
  );
}
