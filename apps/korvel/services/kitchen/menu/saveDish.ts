import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { getUnitRule } from '@/apps/korvel/offline/inventory/unitRules';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { createCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { followPriceChange } from '@/apps/korvel/services/catalog/followPriceChange';
import {
  createProduct,
  createVariant,
  type ProductPatch,
  updateProduct,
  updateVariant,
} from '@/apps/korvel/services/catalog/goodsWrites';
import { listPhotoFile } from '@/apps/korvel/services/catalog/productPhotos';
import { readNumber, readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { stockInNewUnit } from '@/apps/korvel/services/inventory/changedUnit';
import {
  createRecipeVersion,
  endRecipes,
  saveUnitConversion,
} from '@/apps/korvel/services/inventory/recipes/recipeService';
import { recordOpeningStock } from '@/apps/korvel/services/inventory/recordOpeningStock';
import { countStock, moveByHand } from '@/apps/korvel/services/inventory/stockCommands';
import { createMenuConfiguration, saveModifierGroup } from '@/apps/korvel/services/kitchen/menuService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import {
  blankDish,
  isBlankGroup,
  partOf,
  partsOf,
  priceOf,
  saidOf,
  stockOf,
  type TypedDish,
  type TypedIngredient,
  type TypedRecipe,
  type TypedSize,
} from './dish';

/** A dish as the form was opened with it. */
export interface OpenedDish {
  product: CatalogProduct;
  /** Somebody has said where it is made. */
  isSetUp: boolean;
  typed: TypedDish;
}

async function categoryOf(
  { businessId, branchId }: BranchScope,
  typed: string,
  createdBy: string,
  together: Together,
): Promise<{ id: string; name: string }> {
  const name = typed.trim() || 'Menu';
  const known = await listLocalCategories({ businessId, branchId }, together);
  const isIt = (category: { name: string }) => category.name.trim().toLowerCase() === name.toLowerCase();
  return known.find(isIt) ?? createCategory({ businessId, branchId, name, createdBy }, together);
}

const fieldsOf = (dish: TypedDish) => ({
  name: dish.name.trim(),
  sellingPrice: priceOf(dish),
  inventoryPolicy: stockOf(dish),
  unit: dish.stock === 'direct' ? dish.unit.trim() || 'pcs' : 'serving',
  costPrice: dish.stock === 'direct' ? readOptionalNumber(dish.cost) : undefined,
  size: dish.sizes.length > 0 || dish.sizeName !== blankDish.sizeName ? dish.sizeName.trim() : undefined,
  sku: dish.sku.trim() || undefined,
  barcode: dish.barcode.trim() || undefined,
  photo: { photoUri: dish.photoUri, thumbnailUri: dish.thumbnailUri || dish.photoUri },
});

/** Answers only what is different now: others may have changed the rest since the form was opened. */
function changesOf(before: TypedDish, after: TypedDish): ProductPatch {
  const known = new Map<string, unknown>(Object.entries(fieldsOf(before)));
  const { photo, ...fields } = fieldsOf(after);
  const changed = Object.entries(fields).filter(
    ([field, value]) =>
      !sameRecord(value, known.get(field)) &&
      // A unit changes only where it counts: the rest of the stock was counted in the old one, and nobody
      // counts it any more. By its kilos the till knows what to weigh.
      (field !== 'unit' || after.stock === 'direct' || before.weight !== undefined),
  );
  return {
    ...Object.fromEntries(changed),
    ...(!sameRecord(photo, known.get('photo')) && { ...photo, photoStatus: 'approved' as const }),
  };
}

async function saveSizes(
  product: CatalogProduct,
  before: readonly TypedSize[],
  after: readonly TypedSize[],
  by: string,
  together: Together,
): Promise<void> {
  const { businessId, branchId, id: productId } = product;
  const scope = { businessId, branchId };
  for (const { id, name, price } of after) {
    const fields = { name: name.trim(), sellingPrice: readNumber(price) };
    const known = before.find((size) => size.id === id);
    if (!known) await createVariant({ ...scope, id, productId, ...fields, createdBy: by }, together);
    else if (known.name !== name || known.price !== price) {
      await updateVariant(scope, id, { ...fields, updatedBy: by }, together);
    }
  }
  for (const { id } of before.filter((size) => !after.some((other) => other.id === size.id))) {
    if (await variants.get(scope, id, together)) {
      await updateVariant(scope, id, { status: 'archived', updatedBy: by }, together);
    }
  }
}

/** The recipes of a dish by size; that of the dish itself is under "". */
const recipesOf = (
  dish: TypedDish | undefined,
): ReadonlyMap<string, { label: string; recipe: TypedRecipe }> =>
  new Map(
    dish && stockOf(dish) === 'recipe'
      ? [
          ['', { label: dish.sizeName, recipe: dish.recipe }],
          ...dish.sizes.map(
            ({ id, name, own }) => [id, { label: name, recipe: own ?? dish.recipe }] as const,
          ),
        ]
      : [],
  );

const madeLike = (recipe: TypedRecipe | undefined) =>
  recipe && { makes: readNumber(recipe.makes), parts: partsOf(recipe) };

/** Stores what was said of an ingredient: what its pack holds, and what that costs. */
async function saveWhatWasSaid(
  { businessId }: BranchScope,
  line: TypedIngredient,
  updatedBy: string,
  together: Together,
): Promise<void> {
  const said = saidOf(line);
  if (said) {
    const isCount = [said.fromUnit, said.toUnit].some((unit) => getUnitRule(unit)?.dimension === 'count');
    const conversion = { ...said, businessId, itemId: line.productId, densityConversion: !isCount };
    await saveUnitConversion(conversion, together);
  }
  const costPrice = readOptionalNumber(line.cost);
  if (!costPrice) return;
  const patch = { costPrice, updatedBy };
  if (line.variantId) await updateVariant({ businessId }, line.variantId, patch, together);
  else await updateProduct({ businessId }, line.productId, patch, together);
}

async function saveRecipes(
  product: CatalogProduct,
  before: TypedDish | undefined,
  after: TypedDish,
  by: string,
  together: Together,
): Promise<void> {
  const { businessId, branchId, id: menuProductId } = product;
  // While a dish is weighed its recipe rests, and holds again after that.
  const known = recipesOf(before?.weight ? { ...before, stock: 'recipe' } : before);
  const wanted = recipesOf(after);
  if (wanted.size === 0) {
    if (known.size > 0 && !after.weight) await endRecipes({ businessId }, menuProductId, together);
    return;
  }
  for (const line of new Set([...wanted.values()].flatMap(({ recipe }) => recipe.lines))) {
    await saveWhatWasSaid(product, line, by, together);
  }
  for (const [size, { label, recipe }] of wanted) {
    const made = madeLike(recipe);
    if (!made || sameRecord(made, madeLike(known.get(size)?.recipe))) continue;
    await createRecipeVersion(
      {
        businessId,
        branchId,
        menuProductId,
        menuVariantId: size || undefined,
        sizeLabel: label,
        yieldQuantity: made.makes,
        components: made.parts,
        // A dish that has had none begins at once.
        effectiveFrom: after.recipeFrom && known.has(size) ? startOfBusinessDay(after.recipeFrom) : undefined,
      },
      together,
    );
  }
}

async function saveGroups(
  product: CatalogProduct,
  { groups, asks }: TypedDish,
  by: string,
  together: Together,
): Promise<string[]> {
  const kept = groups.filter((group) => !isBlankGroup(group));
  for (const { isChanged, id, name, selection, required, most, options } of kept) {
    if (!isChanged) continue;
    const named = options.filter((option) => option.name.trim());
    for (const change of named.flatMap(({ changes }) => changes)) {
      await saveWhatWasSaid(product, change, by, together);
    }
    const offered = named.map((option) => ({
      id: option.id,
      name: option.name.trim(),
      priceDelta: readNumber(option.price),
      active: true,
      recipeDeltas: option.changes.map((change) => ({
        id: change.id,
        operation: change.operation,
        ...(change.replaces && {
          replacesIngredientProductId: change.replaces.productId,
          replacesIngredientVariantId: change.replaces.variantId,
        }),
        ...partOf(change),
      })),
    }));
    const maxSelections = selection === 'multiple' ? Math.min(most ?? offered.length, offered.length) : 1;
    const group = { id, name: name.trim(), selection, required, maxSelections, options: offered };
    await saveModifierGroup(product, group, together);
  }
  return asks.filter((id) => kept.some((group) => group.id === id));
}

const setUpOf = ({ category, station, asks, isCookedAhead }: TypedDish) => ({
  category,
  station,
  asks,
  isCookedAhead,
});

/** A dish, whole, with what else is stored. */
export async function storeDish(
  { businessId, branchId }: BranchScope,
  userId: string,
  opened: OpenedDish | undefined,
  dish: TypedDish,
  together: Together,
): Promise<CatalogProduct> {
  const scope = { businessId, branchId };
  const before = opened?.typed;
  const patch = before ? changesOf(before, dish) : {};
  const category = await categoryOf(scope, dish.category, userId, together);
  const { photo, ...fields } = fieldsOf(dish);
  const itemKind = 'menu_item';
  const categoryId = before?.category === dish.category ? undefined : category.id;
  let inUnit = patch;
  if (opened && patch.unit) {
    const now = (await products.get(scope, opened.product.id, together)) ?? opened.product;
    const next = await stockInNewUnit(
      now,
      patch,
      dish.stock === 'direct' ? readNumber(dish.onHand) : 0,
      together,
    );
    if (next.movements.length > 0) await moveByHand(async () => next.movements, together);
    inUnit = next.patch;
  }
  const product = opened
    ? await updateProduct(
        scope,
        opened.product.id,
        { ...inUnit, itemKind, categoryId, updatedBy: userId },
        together,
      )
    : await createProduct(
        {
          ...scope,
          ...fields,
          ...photo,
          itemKind,
          categoryId: category.id,
          id: newUuid(),
          createdBy: userId,
        },
        { generateSkuIfMissing: true },
        together,
      );
  await saveSizes(product, before?.sizes ?? [], dish.sizes, userId, together);
  await saveRecipes(product, before, dish, userId, together);
  const productId = product.id;
  const modifierGroupIds = await saveGroups(product, dish, userId, together);
  if (!opened?.isSetUp || !sameRecord(setUpOf(opened.typed), setUpOf(dish))) {
    const preparationMode = dish.isCookedAhead ? 'batch_prepared' : 'made_to_order';
    const made = { categoryName: category.name, preparationStation: dish.station, modifierGroupIds };
    await createMenuConfiguration({ ...scope, productId, ...made, preparationMode }, together);
  }
  const onHand = readNumber(dish.onHand);
  if (dish.stock === 'direct' && opened && dish.onHand !== before?.onHand) {
    await countStock({ ...scope, productId }, onHand, 'Menu direct-stock count', together);
  } else if (dish.stock === 'direct' && !opened && onHand > 0) {
    await recordOpeningStock({ ...scope, productId }, { quantity: onHand }, together);
  }
  return product;
}

/** Product, sizes, recipe and where it is made: all of it, or nothing. */
export async function saveDish(
  scope: BranchScope,
  opened: OpenedDish | undefined,
  dish: TypedDish,
): Promise<CatalogProduct> {
  const { userId } = await requireRight(opened ? 'products.edit' : 'products.create');
  const saved = await writeTogether((together) => storeDish(scope, userId, opened, dish, together));
  followPriceChange(saved, opened ? changesOf(opened.typed, dish) : {});
  if (saved.photoUri !== opened?.product.photoUri) await listPhotoFile(saved, 'manual_upload');
  return saved;
}
