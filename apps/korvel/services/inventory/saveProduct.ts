import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { pricesAnewIn } from '@/apps/korvel/offline/inventory/pricesInUnit';
import { USUAL_ALERT } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { ensureGeneralCategory } from '@/apps/korvel/services/catalog/generalCategory';
import { createProduct, type ProductPatch } from '@/apps/korvel/services/catalog/goodsWrites';
import { type ProductEditorValue, toEditorValue } from '@/apps/korvel/services/catalog/productEditorValue';
import { listPhotoFile } from '@/apps/korvel/services/catalog/productPhotos';
import { productService } from '@/apps/korvel/services/catalog/productService';
import {
  type ValidatedProductValue,
  validateProductEditorValue,
} from '@/apps/korvel/services/catalog/validateProductEditorValue';
import {
  type AlertSetting,
  moveByHand,
  storeLowStockAlerts,
  updateLowStockAlert,
} from '@/apps/korvel/services/inventory/stockCommands';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { conversionSince, stockInNewUnit } from './changedUnit';
import { recordOpeningStock } from './recordOpeningStock';

/** Answers what a form holds of a product, as it is stored. */
function fieldsOf(
  {
    openingStock: _,
    lowStockAlertMode: __,
    lowStockAlertValue: ___,
    expiryDate: ____,
    countedStock: _____,
    ...fields
  }: ValidatedProductValue,
  { photoUri, thumbnailUri }: Pick<ProductEditorValue, 'photoUri' | 'thumbnailUri'>,
) {
  return { ...fields, photoUri, thumbnailUri: thumbnailUri || photoUri };
}

/** The form has one list for these: whoever changes it says all of them. */
const WHOLESALE = ['wholesalePrice', 'wholesaleMinQuantity', 'wholesaleTiers'];

/**
 * Answers only what is different from what the form was opened with: others may have changed the rest
 * meanwhile. Both sides are read off a form, which knows fewer kinds of products than there are: a dish stays
 * one.
 */
function changesOf(opened: CatalogProduct, fields: ReturnType<typeof fieldsOf>): ProductPatch {
  const shown = toEditorValue(opened);
  // What a pack costs is said for the unit that is chosen now, of sheets for their meters.
  const read = validateProductEditorValue({ ...shown, unit: fields.unit }, { requireCategory: false });
  const before = new Map<string, unknown>(Object.entries(read.valid ? fieldsOf(read.value, shown) : opened));
  before.set('unit', opened.unit);
  const { photoUri, thumbnailUri, ...others } = fields;
  const isTyped = ([field, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before.get(field));
  const typed = Object.entries(others).filter(isTyped);
  const isWholesaleTyped = typed.some(([field]) => WHOLESALE.includes(field));
  const changed = Object.entries(others).filter(
    (entry) => isTyped(entry) || (isWholesaleTyped && WHOLESALE.includes(entry[0])),
  );
  const isSamePhoto = thumbnailUri === shown.thumbnailUri;
  return {
    ...Object.fromEntries(changed),
    ...(!isSamePhoto && { photoUri, thumbnailUri, photoStatus: 'approved' as const }),
  };
}

const alertOf = ({
  lowStockAlertMode: mode,
  lowStockAlertValue: value,
}: ValidatedProductValue): AlertSetting => ({
  mode,
  value,
});
const isSameAlert = (a: AlertSetting, b: AlertSetting) => a.mode === b.mode && a.value === b.value;

/** Adds a product with what is on hand of it and when that runs low, or not at all. */
async function addProduct(
  { businessId, branchId }: BranchScope,
  fields: ReturnType<typeof fieldsOf>,
  value: ValidatedProductValue,
): Promise<CatalogProduct> {
  const scope = { businessId, branchId };
  const { userId: createdBy } = await requireRight('products.create');
  const categoryId = fields.categoryId || (await ensureGeneralCategory(scope, createdBy)).category.id;
  return writeTogether(async (together) => {
    const input = { ...fields, ...scope, categoryId, createdBy };
    const product = await createProduct(input, { generateSkuIfMissing: true }, together);
    const { openingStock: quantity, expiryDate } = value;
    const { id: productId, inventoryPolicy } = product;
    if (quantity !== undefined && inventoryPolicy !== 'none' && inventoryPolicy !== 'recipe') {
      await recordOpeningStock({ ...scope, productId }, { quantity, expiryDate }, together);
    }
    const alert = alertOf(value);
    if (product.itemKind !== 'service' && !isSameAlert(alert, USUAL_ALERT)) {
      await storeLowStockAlerts([{ ...scope, id: product.id, ...alert }], together);
    }
    return product;
  });
}

/** Changes a product. If it has another unit, its stock is in that one at the same time. */
const changeProduct = (
  scope: BranchScope,
  opened: CatalogProduct,
  typed: ProductPatch,
  counted: number | undefined,
): Promise<CatalogProduct> =>
  writeTogether(async (together) => {
    const { id } = opened;
    const before = await products.get(scope, id, together);
    // A unit that was chosen here is the one that the rest was typed for.
    const patch = typed.unit ? typed : { ...typed, ...pricesAnewIn(typed, conversionSince(opened, before)) };
    const next =
      before && patch.unit
        ? await stockInNewUnit(before, patch, counted, together)
        : { movements: [], patch };
    if (next.movements.length > 0) await moveByHand(async () => next.movements, together);
    return productService.update(scope, id, next.patch, together);
  });

export interface OpenedProduct {
  product: CatalogProduct;
  alert: AlertSetting;
}

/** Adds a product, or changes the one that the form was opened with. */
export async function saveProduct(
  scope: BranchScope,
  opened: OpenedProduct | undefined,
  value: ValidatedProductValue,
  photo: Pick<ProductEditorValue, 'photoUri' | 'thumbnailUri'>,
): Promise<CatalogProduct> {
  const fields = fieldsOf(value, photo);
  const saved = opened
    ? await changeProduct(scope, opened.product, changesOf(opened.product, fields), value.countedStock)
    : await addProduct(scope, fields, value);
  if (opened && !isSameAlert(alertOf(value), opened.alert)) await updateLowStockAlert(saved, alertOf(value));
  if (saved.photoUri !== opened?.product.photoUri) await listPhotoFile(saved, 'manual_upload');
  return saved;
}
