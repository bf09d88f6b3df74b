import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findSkusFrom } from '@/apps/korvel/offline/catalog/catalogSearch';
import {
  type ProductIdentity,
  plainSku,
  startOfSku,
  withFreeNumber,
} from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogVariant, PricedGoods } from '@/apps/korvel/offline/catalog/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';
import { newCodesOf, requireFreeCodes } from './branchCodes';
import { type Attribution, createdRecord, noteChanges, updatedRecord } from './catalogChangeRecords';
import { withPriceFromCost } from './markupPricing';
import { photoFieldsOf } from './productPhoto';

/** The fields that the catalogue itself decides for a new record. */
type Decided = 'id' | 'status' | 'availability' | 'updatedAt';

export type ProductInput = Omit<CatalogProduct, Decided | 'itemKind' | 'inventoryPolicy'> &
  /** An id is given to what devices may make apart from each other, and still have once. */
  Partial<Pick<CatalogProduct, 'id' | 'itemKind' | 'inventoryPolicy' | 'status'>> &
  Attribution;
export type VariantInput = Omit<CatalogVariant, Decided> & Partial<Pick<CatalogVariant, 'id'>> & Attribution;

/** A field that is given as undefined is cleared; one that every record has then stays as it is. */
type Patch<R> = Partial<Omit<R, 'id' | 'businessId' | 'branchId' | 'updatedAt'>> & {
  updatedBy?: string;
  source?: string;
};
export type ProductPatch = Patch<CatalogProduct>;
export type VariantPatch = Patch<CatalogVariant>;

export interface NewProductOptions {
  /** A product without a SKU gets a readable one. */
  generateSkuIfMissing?: boolean;
  /** The id that a product has to have which comes with a transfer: made once, however often it is asked for. */
  receivingProductId?: string;
}

const isBlank = (text: string | undefined) => !text?.trim();

/** A minimum without a price means nothing, and one below 1 means every sale. */
const wholesaleMinimum = ({ wholesalePrice, wholesaleMinQuantity }: PricedGoods) =>
  wholesalePrice === undefined ? undefined : Math.max(1, wholesaleMinQuantity ?? 1);

function newGoods<Input extends PricedGoods & Attribution & { id?: string }>({
  createdBy: _,
  source: __,
  ...input
}: Input) {
  return {
    ...input,
    id: input.id ?? newUuid(),
    name: input.name.trim(),
    wholesaleMinQuantity: wholesaleMinimum(input),
    status: 'active' as const,
    availability: 'available' as const,
    updatedAt: '',
  };
}

export const buildCatalogProduct = (input: ProductInput): CatalogProduct =>
  withPriceFromCost(undefined, {
    ...newGoods(input),
    ...photoFieldsOf(input),
    status: input.status ?? 'active',
    itemKind: input.itemKind ?? 'stock_item',
    inventoryPolicy: input.inventoryPolicy ?? 'direct',
  });

/** The fields that a record cannot be without. */
const lasting = new Set(
  'name sellingPrice categoryId unit itemKind inventoryPolicy status availability productId'.split(' '),
);

function patched<R extends CatalogProduct | CatalogVariant>(record: R, patch: Patch<R>): R {
  const { updatedBy: _, source: __, ...fields } = patch;
  const given = Object.entries(fields).filter(([field, value]) => value !== undefined || !lasting.has(field));
  const next: R = { ...record, ...Object.fromEntries(given) };
  return { ...next, name: next.name.trim() };
}

/** The product that a transfer has already made here, when it is asked for again. */
async function findReceived(product: CatalogProduct, together: Together): Promise<CatalogProduct | null> {
  const known = await products.get(product, product.id, together);
  if (!known) return null;
  if (known.branchId !== product.branchId || known.status !== 'active') {
    throw new Error('Receiving product identity belongs to another scope.');
  }
  return known;
}

/** The SKU that goods of the branch can have: this one, with a number where somebody has it. */
export const freeSku = async (scope: BranchScope, sku: string, together?: Together): Promise<string> =>
  withFreeNumber(sku, await findSkusFrom(scope, startOfSku(sku), together));

const MOST_ALIKE = 900;

/** The same for many in a row: what begins alike is looked up once. */
export function skuMaker(
  scope: BranchScope,
  together: Together,
): (goods: ProductIdentity) => Promise<string> {
  const taken = new Map<string, Set<string>>();
  return async (goods) => {
    const plain = plainSku(goods);
    const start = startOfSku(plain);
    const known = taken.get(start) ?? new Set(await findSkusFrom(scope, start, together));
    // A thousand bolts that differ in their sizes alone: no list ends there.
    const sku =
      known.size < MOST_ALIKE ? withFreeNumber(plain, known) : `${start.slice(0, 20)}-${newUuid().slice(-8)}`;
    taken.set(start, known.add(sku.toUpperCase()));
    return sku.toUpperCase();
  };
}

export function createProduct(
  input: ProductInput,
  { generateSkuIfMissing = false, receivingProductId }: NewProductOptions = {},
  together?: Together,
): Promise<CatalogProduct> {
  return within(together, async (all) => {
    const product = buildCatalogProduct(input);
    if (receivingProductId) {
      if (input.source !== 'system' || !isCloudUuid(receivingProductId)) {
        throw new Error('Invalid receiving product identity.');
      }
      product.id = receivingProductId;
      const received = await findReceived(product, all);
      if (received) return received;
    }
    if (generateSkuIfMissing && isBlank(product.sku)) {
      product.sku = await freeSku(product, plainSku(product), all);
    }
    await requireFreeCodes([product], all);
    const [saved = product] = await products.save([product], all);
    await noteChanges([createdRecord('product', saved, input)], all);
    return saved;
  });
}

/** All of them or, when one code is taken, none. */
export function createProductsBatch(
  inputs: readonly ProductInput[],
  together?: Together,
): Promise<CatalogProduct[]> {
  return within(together, async (all) => {
    const created = inputs.map(buildCatalogProduct);
    await requireFreeCodes(created, all);
    const saved = await products.save(created, all);
    await noteChanges(
      saved.map((product, index) => createdRecord('product', product, inputs[index] ?? {})),
      all,
    );
    return saved;
  });
}

export function updateProduct(
  scope: { businessId: string },
  id: string,
  patch: ProductPatch,
  together?: Together,
): Promise<CatalogProduct> {
  return within(together, async (all) => {
    const before = await products.get(scope, id, all);
    if (!before) throw new UserActionError('Product was not found.');
    const after = withPriceFromCost(before, { ...patched(before, patch), ...photoFieldsOf(patch, before) });
    await requireFreeCodes([newCodesOf(before, after)], all);
    const [saved = after] = await products.save([after], all);
    const by = { createdBy: patch.updatedBy, source: patch.source };
    await noteChanges([updatedRecord('product', before, saved, by)], all);
    return saved;
  });
}

export function createVariant(input: VariantInput, together?: Together): Promise<CatalogVariant> {
  return within(together, async (all) => {
    const { unit } = (await products.get(input, input.productId, all)) ?? {};
    const variant: CatalogVariant = newGoods({ ...input, unit });
    await requireFreeCodes([variant], all);
    const [saved = variant] = await variants.save([variant], all);
    await noteChanges([createdRecord('variant', saved, input)], all);
    return saved;
  });
}

export function updateVariant(
  scope: { businessId: string },
  id: string,
  patch: VariantPatch,
  together?: Together,
): Promise<CatalogVariant> {
  return within(together, async (all) => {
    const before = await variants.get(scope, id, all);
    if (!before) throw new UserActionError('Variant was not found.');
    const after = patched(before, patch);
    await requireFreeCodes([newCodesOf(before, after)], all);
    const [saved = after] = await variants.save([after], all);
    const by = { createdBy: patch.updatedBy, source: patch.source };
    await noteChanges([updatedRecord('variant', before, saved, by)], all);
    return saved;
  });
}
