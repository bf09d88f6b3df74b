/*
 * Keeps what dishes are made of as numbered versions, and the unit conversions by which their
 * ingredients are measured against stock. A version's status is not stored: each activation is
 * appended to the version, and the status is worked out from these when versions are listed.
 * Creating or activating a version hands its right, its work and its event to one runner, and the
 * work passes the same `Together` to its reads and its save. Ending a dish's recipes and keeping a
 * conversion ask for no right themselves, so their callers answer for that.
 */
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import {
  activationsOf,
  type RecipeStatus,
  statusOfRecipe,
} from '@/apps/korvel/offline/inventory/recipes/recipeInForce';
import {
  recipes,
  type StoredConversion,
  unitConversions,
} from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import type {
  Activation,
  Ingredient,
  RecipeComponent,
  RecipeVersion,
} from '@/apps/korvel/offline/inventory/recipes/types';
import { itemOf } from '@/apps/korvel/offline/inventory/recipes/uses';
import {
  normalizeVerticalUnit,
  type UnitConversion,
  validateUnitConversion,
} from '@/apps/korvel/offline/inventory/unitRules';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';

type Business = Pick<BranchScope, 'businessId'>;

/**
 * Variant ids tell sizes apart within a dish: dish p1 with variant v1 gives "p1:v1". Recipes saved
 * without a variant share one fallback, so they compare equal to each other.
 */
const sizeOf = ({
  menuVariantId = '',
  menuProductId,
}: Pick<RecipeVersion, 'menuProductId' | 'menuVariantId'>) => `${menuProductId}:${menuVariantId}`;

const versionsOf = ({ businessId }: Business, productId: string, together?: Together) =>
  recipes.find({ businessId }, { where: 'product = ?', params: [productId] }, together);

/** Every version of a dish, its sizes included, the newest first. */
export async function listRecipes(
  scope: Business,
  productId: string,
  together?: Together,
): Promise<Array<RecipeVersion & { status: RecipeStatus }>> {
  const known = await versionsOf(scope, productId, together);
  // One moment serves the whole list, so two versions cannot be judged at different times.
  const now = new Date().toISOString();
  return known
    .map((recipe) => {
      // A version is weighed only against versions of its own size. A newer recipe for a large cup
      // must not push out the one for a small cup.
      const ofSize = known.filter((other) => sizeOf(other) === sizeOf(recipe));
      return { ...recipe, status: statusOfRecipe(recipe, ofSize, now) };
    })
    .sort((a, b) => b.version - a.version || b.createdAt.localeCompare(a.createdAt));
}

async function activated(
  recipe: RecipeVersion,
  said: Pick<Activation, 'from' | 'ends' | 'approvedBy'>,
): Promise<RecipeVersion> {
  // Earlier activations stay as they are and the new one goes at the end. The result is a copy
  // that the caller still has to save.
  const known = activationsOf(recipe);
  // The leading 0 covers a draft without activations, which gets 1. After 1 and 2 comes 3.
  const seq = Math.max(0, ...known.map((item) => item.seq)) + 1;
  const deviceId = await getOrCreateDeviceId();
  const item = { id: newUuid(), seq, at: new Date().toISOString(), deviceId, ...said };
  return { ...recipe, activations: [...known, item] };
}

export interface NewRecipe extends BranchScope {
  menuProductId: string;
  menuVariantId?: string;
  sizeLabel?: string;
  yieldQuantity?: number;
  components: ReadonlyArray<Omit<RecipeComponent, 'id'>>;
  /** Until then, the version before holds. */
  effectiveFrom?: string;
  /** False: a draft. */
  activate?: boolean;
}

/** So much of each, in a unit that the stock understands. */
export async function requireMeasured(
  scope: BranchScope,
  ingredients: readonly Ingredient[],
  together: Together,
): Promise<void> {
  // The negated form also catches NaN and infinity, besides zero and negative amounts, before any
  // stock is read.
  if (ingredients.some(({ quantity }) => !(Number.isFinite(quantity) && quantity > 0))) {
    throw new UserActionError('Ingredient quantity must be greater than zero.');
  }
  const stock = await readStocked(scope, ingredients.map(itemOf), together);
  for (const ingredient of ingredients) {
    const { unit } = ingredient;
    const counted = stock(itemOf(ingredient));
    // Only undefined means that no way leads from the ingredient's unit to the one its stock is
    // counted in. The item's own facts take part, so a pack may be known for one item and refused
    // for another.
    if (unitsIn(unit, counted.unit, counted.facts) === undefined) {
      throw new UserActionError(fillText('No unit conversion is configured for {unit}.', { unit }));
    }
  }
}

/** Says what a dish is made of from now on, or from the given time. Earlier sales keep their own version. */
export const createRecipeVersion = (recipe: NewRecipe, together?: Together): Promise<RecipeVersion> =>
  carryOut(
    {
      right: 'products.edit',
      // The highest version is read and the next one saved with the same `all`. Leaving it out of
      // one call would take that step out of the shared work.
      async work({ userId }, all) {
        const { businessId, branchId, menuProductId, menuVariantId, components, activate } = recipe;
        if (components.length === 0) throw new UserActionError('Add at least one ingredient to the recipe.');
        await requireMeasured(recipe, components, all);
        // A label of nothing but spaces is trimmed to nothing and becomes 'Regular' too.
        const sizeLabel = recipe.sizeLabel?.trim() || 'Regular';
        // Numbers run on by dish, variant and label, whatever the case: 'double' continues
        // 'Double'. With versions 1 and 2 known the next is 3, and with none it is 1. Listing
        // groups by dish and variant alone.
        const known = (await versionsOf(recipe, menuProductId, all)).filter(
          (other) =>
            sizeOf(other) === sizeOf(recipe) && other.sizeLabel.toLowerCase() === sizeLabel.toLowerCase(),
        );
        const createdAt = new Date().toISOString();
        // A missing yield counts as 1, and zero or less is raised to a millionth, so dividing by
        // it stays possible. Components get fresh ids, even when they were copied from another
        // version.
        const draft: RecipeVersion = {
          id: newUuid(),
          businessId,
          branchId,
          menuProductId,
          menuVariantId,
          sizeLabel,
          version: Math.max(0, ...known.map(({ version }) => version)) + 1,
          yieldQuantity: Math.max(1e-6, recipe.yieldQuantity ?? 1),
          components: components.map((component) => ({ ...component, id: newUuid() })),
          createdAt,
          createdBy: userId,
          activations: [],
          updatedAt: '',
        };
        const from = recipe.effectiveFrom ?? createdAt;
        // Only an explicit false leaves a draft. Leaving `activate` out puts the version into
        // force, from its creation unless another time is given.
        const made = activate === false ? draft : await activated(draft, { from, approvedBy: userId });
        const [saved = made] = await recipes.save([made], all);
        return saved;
      },
      // The branch comes from the request, while the other facts come from the version as it was
      // saved.
      event: ({ id, sizeLabel, version, menuProductId, components, ...scope }) => ({
        businessId: scope.businessId,
        branchId: recipe.branchId,
        eventType: 'recipe.version_created',
        module: 'Menu',
        action: 'recipe_version_created',
        summary: `Recipe ${sizeLabel} v${version} created`,
        entityType: 'recipe',
        entityId: id,
        relatedIds: { menuProductId, componentCount: components.length },
      }),
    },
    together,
  );

/** Puts a version into force that was a draft, or an earlier one again. */
export const activateRecipeVersion = (
  { recipeId, effectiveFrom, ...scope }: BranchScope & { recipeId: string; effectiveFrom?: string },
  together?: Together,
): Promise<RecipeVersion> =>
  carryOut(
    {
      right: 'products.edit',
      async work({ userId }, all) {
        const recipe = await recipes.get(scope, recipeId, all);
        if (!recipe) throw new UserActionError('Recipe version was not found.');
        const from = effectiveFrom ?? new Date().toISOString();
        // Other versions are not touched here. Going back to version 1 while version 2 holds only
        // adds an activation to version 1.
        const next = await activated(recipe, { from, approvedBy: userId });
        const [saved = next] = await recipes.save([next], all);
        return saved;
      },
      event: ({ id, sizeLabel, version, menuProductId }) => ({
        businessId: scope.businessId,
        branchId: scope.branchId,
        eventType: 'recipe.activated',
        module: 'Menu',
        action: 'recipe_activated',
        summary: `${sizeLabel} recipe v${version} activated`,
        entityType: 'recipe',
        entityId: id,
        relatedIds: { menuProductId },
      }),
    },
    together,
  );

/** Nothing is taken for it any more, nor from a later day on. */
export async function endRecipes(scope: Business, productId: string, together: Together): Promise<void> {
  const from = new Date().toISOString();
  // Scheduled versions must end as well, or one planned for tomorrow would bring the recipe back.
  const known = (await listRecipes(scope, productId, together)).filter(
    ({ status }) => status === 'active' || status === 'scheduled',
  );
  // The status was worked out for the list and is taken off again, so that it does not end up in
  // the saved record.
  const ended = known.map(({ status: _, ...recipe }) => activated(recipe, { from, ends: true }));
  await recipes.save(await Promise.all(ended), together);
}

export type NewConversion = Business & UnitConversion & Partial<Pick<StoredConversion, 'label' | 'active'>>;

/** Keeps one conversion for each unit, item and kind of measure: a pack size that was typed anew takes the place of the old one. */
export function keepUnitConversion(
  conversion: NewConversion,
  together?: Together,
): Promise<StoredConversion> {
  const { dimensionalType, precision } = validateUnitConversion(conversion);
  const { businessId, itemId = '', fromUnit } = conversion;
  // The id follows from item, unit and kind of measure, but not from the target unit or the
  // multiplier. A pack typed first as 12 and then as 10 therefore gets the same id, and the second
  // save replaces the first.
  const id = namedUuid('unit conversion', itemId, normalizeVerticalUnit(fromUnit), dimensionalType);
  return within(together, async (all) => {
    const known = await unitConversions.get({ businessId }, id, all);
    const createdAt = known?.createdAt ?? new Date().toISOString();
    // The checked kind and precision come after the spread, so they win over what the caller sent.
    // The first creation time survives each replacement.
    const next = {
      ...conversion,
      id,
      dimensionalType,
      precision,
      createdAt,
      updatedAt: known?.updatedAt ?? '',
    };
    const [saved = next] = await unitConversions.save([next], all);
    return saved;
  });
}

export async function saveUnitConversion(
  conversion: NewConversion,
  together?: Together,
): Promise<StoredConversion> {
  // The right is asked for before anything is checked or written.
  await requireRight('products.edit');
  return keepUnitConversion(conversion, together);
}
