import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { findItems, ofBranch } from './catalogItems';
import { normalizeProductCode } from './productCodes';
import type { CatalogItem, CatalogScope } from './records';
import { searchForm } from './searchForm';

export interface ItemIdentity {
  name: string;
  barcode?: string;
  sku?: string;
}

/**
 * What the branch sells as the same goods: by the barcode, else the SKU, else the name. Where a product shares its code
 * with its variants, the name decides.
 */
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
    const branch = ofBranch({ businessId, branchId });
    const where = {
      // The plus keeps SQLite from going through the whole branch in search of a code.
      sql: `${column === 'name_form' ? '' : '+'}${branch.sql} AND status = 'active' AND ${column} = ?`,
      params: [...branch.params, mark],
    };
    const rank = { sql: 'name_form <> ?', params: [searchForm(name)] };
    const [found] = await findItems({ where, rank, limit: 1 }, together);
    if (found) return found.item;
  }
  return undefined;
}
