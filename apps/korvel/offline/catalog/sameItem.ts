import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { findItems } from './catalogItems';
import { normalizeProductCode } from './productCodes';
import type { CatalogItem, CatalogScope } from './records';
import { searchForm } from './searchForm';

export interface ItemIdentity {
  name: string;
  barcode?: string;
  sku?: string;
}

/** What the branch sells as the same goods: by the barcode, else the SKU, else the name. */
export async function findSameItem(
  { businessId, branchId }: CatalogScope,
  { name, barcode, sku }: ItemIdentity,
  together?: Together,
): Promise<CatalogItem | undefined> {
  const marks = [
    ['barcode', normalizeProductCode(barcode)],
    ['sku', normalizeProductCode(sku)],
    ['name_form', searchForm(name)],
  ] as const;
  for (const [column, mark] of marks) {
    if (!mark) continue;
    const status = column === 'name_form' ? 'status' : '+status';
    const where = {
      sql: `business_id = ? AND branch_id = ? AND ${status} = 'active' AND ${column} = ?`,
      params: [businessId, branchId, mark],
    };
    const [found] = await findItems({ where, limit: 1 }, together);
    if (found) return found.item;
  }
  return undefined;
}
