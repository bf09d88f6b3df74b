import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { createRecipeVersion, endRecipes, listRecipes } from './recipes/recipeService';

/** Goods that a service uses up: so many units last for so many services. */
export interface ServiceConsumable {
  productId: string;
  variantId?: string;
  name: string;
  unit: string;
  quantity: number;
  serves: number;
}

export async function readServiceConsumables(
  scope: BranchScope,
  serviceId: string,
): Promise<ServiceConsumable[]> {
  const recipe = (await listRecipes(scope, serviceId)).find(({ status }) => status === 'active');
  return (recipe?.components ?? []).map((component) => ({
    productId: component.ingredientProductId,
    variantId: component.ingredientVariantId,
    name: component.ingredientName,
    unit: component.unit,
    quantity: component.enteredQuantity ?? component.quantity,
    serves: component.enteredServes ?? 1,
  }));
}

/** A service is made of them, like a dish. */
export async function saveServiceConsumables(
  scope: BranchScope,
  serviceId: string,
  consumables: readonly ServiceConsumable[],
): Promise<void> {
  await requireRight('products.edit');
  if (consumables.some(({ quantity, serves }) => !(quantity > 0 && serves > 0))) {
    throw new UserActionError('Enter how many units last for how many services.');
  }
  await writeTogether(async (together) => {
    if (consumables.length === 0) return endRecipes(scope, serviceId, together);
    const components = consumables.map(({ productId, variantId, name, unit, quantity, serves }) => ({
      ingredientProductId: productId,
      ingredientVariantId: variantId,
      ingredientName: name,
      quantity: quantity / serves,
      unit,
      enteredQuantity: quantity,
      enteredServes: serves,
    }));
    return createRecipeVersion(
      {
        businessId: scope.businessId,
        branchId: scope.branchId,
        menuProductId: serviceId,
        sizeLabel: 'Standard service',
        components,
      },
      together,
    );
  });
}
