import type { CatalogProduct, CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { ensureGeneralCategory } from './generalCategory';
import type { ProductPatch } from './goodsWrites';
import type { ProductEditorValue } from './productEditorValue';
import { productService } from './productService';
import type { ValidatedProductValue } from './validateProductEditorValue';

/** What a form holds of a product, as it is stored. */
function fieldsOf(
  {
    openingStock: _,
    lowStockAlertMode: __,
    lowStockAlertValue: ___,
    expiryDate: ____,
    ...fields
  }: ValidatedProductValue,
  { photoUri, thumbnailUri }: Pick<ProductEditorValue, 'photoUri' | 'thumbnailUri'>,
) {
  return { ...fields, photoUri, thumbnailUri: thumbnailUri || photoUri };
}

/** Of what the form was opened with, only what is different now: others may have changed the rest meanwhile. */
function changesOf(opened: CatalogProduct, fields: ReturnType<typeof fieldsOf>): ProductPatch {
  const { photoUri, thumbnailUri, ...others } = fields;
  const changed = Object.entries(others).filter(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify(opened[field as keyof CatalogProduct]),
  );
  const isSamePhoto = thumbnailUri === (opened.thumbnailUri ?? opened.photoUri ?? '');
  return { ...Object.fromEntries(changed), ...(!isSamePhoto && { photoUri, thumbnailUri }) };
}

/** Adds a product, or changes the one that the form was opened with. */
export async function saveProduct(
  scope: CatalogScope,
  opened: CatalogProduct | undefined,
  value: ValidatedProductValue,
  photo: Pick<ProductEditorValue, 'photoUri' | 'thumbnailUri'>,
): Promise<CatalogProduct> {
  const fields = fieldsOf(value, photo);
  if (opened) return productService.update(scope, opened.id, changesOf(opened, fields));
  const { businessId, branchId } = scope;
  const categoryId = fields.categoryId || (await ensureGeneralCategory(scope)).category.id;
  return productService.create(
    { ...fields, businessId, branchId, categoryId },
    { generateSkuIfMissing: true },
  );
}
