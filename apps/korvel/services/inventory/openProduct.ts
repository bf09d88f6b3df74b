import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { stockAlerts, USUAL_ALERT } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type ProductEditorValue, toEditorValue } from '@/apps/korvel/services/catalog/productEditorValue';
import type { OpenedProduct } from './saveProduct';

/** A product as a form needs it, to save to this one and to no other. */
export async function openProduct(scope: BranchScope, id: string): Promise<OpenedProduct | undefined> {
  const [product, alert = USUAL_ALERT] = await Promise.all([
    products.get(scope, id),
    stockAlerts.get(scope, id),
  ]);
  return product && { product, alert };
}

/** The texts with which the product's form starts. */
export const textsOfOpened = ({ product, alert }: OpenedProduct): ProductEditorValue => ({
  ...toEditorValue(product),
  lowStockAlertMode: alert.mode,
  lowStockAlertValue: String(alert.value),
});
