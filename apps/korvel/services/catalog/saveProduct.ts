import type { CatalogProduct, CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { requireRight } from '@/apps/korvel/services/session/requireRight';
import { ensureGeneralCategory } from './generalCategory';
import { createProduct, type ProductPatch } from './goodsWrites';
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

/** With what is on hand of it, or not at all. */
async function addProduct(
  { businessId, branchId }: CatalogScope,
  fields: ReturnType<typeof fieldsOf>,
  openingStock: number,
): Promise<CatalogProduct> {
  const scope = { businessId, branchId };
  const { userId: createdBy } = await requireRight('products.create');
  const categoryId = fields.categoryId || (await ensureGeneralCategory(scope, createdBy)).category.id;
  return writeTogether(async (together) => {
    const input = { ...fields, ...scope, categoryId, createdBy };
    const product = await createProduct(input, { generateSkuIfMissing: true }, together);
    if (openingStock > 0 && product.inventoryPolicy !== 'none') {
      const movement = {
        ...scope,
        productId: product.id,
        type: 'initial_stock',
        quantityDelta: openingStock,
        reason: 'Opening stock',
        sourceId: `opening:${product.id}`,
        createdBy,
      } as const;
      await recordStock([movement], together);
    }
    return product;
  });
}

/** Adds a product, or changes the one that the form was opened with. */
export function saveProduct(
  scope: CatalogScope,
  opened: CatalogProduct | undefined,
  value: ValidatedProductValue,
  photo: Pick<ProductEditorValue, 'photoUri' | 'thumbnailUri'>,
): Promise<CatalogProduct> {
  const fields = fieldsOf(value, photo);
  return opened
    ? productService.update(scope, opened.id, changesOf(opened, fields))
    : addProduct(scope, fields, value.openingStock);
}
