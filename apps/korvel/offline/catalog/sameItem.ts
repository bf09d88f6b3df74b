import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { findItems, ofBranch } from './catalogItems';
import { normalizeProductCode } from './productCodes';
import type { CatalogItem } from './records';
import { searchForm } from './searchForm';

/** What goods are known by, whichever branch has them. */
interface ItemMarks {
  name: string;
  barcode?: string;
  sku?: string;
}

export interface ItemIdentity extends ItemMarks {
  size?: string;
  /** The product that the goods are a size of. */
  sizeOf?: ItemMarks;
}

/** Where a product shares its code with its sizes, the name decides, and else the code is the product's. */
async function findMarked(
  scope: BranchScope,
  column: 'barcode' | 'sku' | 'name_form',
  mark: string,
  name: string,
  together?: Together,
): Promise<CatalogItem | undefined> {
  if (!mark) return undefined;
  const branch = ofBranch(scope);
  const where = {
    // The plus keeps SQLite from going through the whole branch in search of a code.
    sql: `${column === 'name_form' ? '' : '+'}${branch.sql} AND status = 'active' AND ${column} = ?`,
    params: [...branch.params, mark],
  };
  const rank = { sql: '(name_form <> ?) * 2 + (variant_id IS NOT NULL)', params: [searchForm(name)] };
  const [found] = await findItems({ where, rank, limit: 1 }, together);
  return found?.item;
}

async function findSize(
  scope: BranchScope,
  product: ItemMarks,
  size: string,
  together?: Together,
): Promise<CatalogItem | undefined> {
  const found = await findSameItem(scope, product, together);
  if (!found || found.variantId) return undefined;
  const name = searchForm(found.name, size);
  const where = {
    sql: "product_id = ? AND business_id = ? AND status = 'active' AND variant_id IS NOT NULL AND name_form = ?",
    params: [found.productId, scope.businessId, name],
  };
  const [own] = await findItems({ where, limit: 1 }, together);
  return own?.item;
}

/**
 * What the branch sells as the same goods: by the barcode, else the SKU, else the name. A size without a code of its own
 * has its product's, which says nothing of the size: it is the one that bears its name, below the same product.
 */
export async function findSameItem(
  scope: BranchScope,
  item: ItemIdentity,
  together?: Together,
): Promise<CatalogItem | undefined> {
  const { name, size = '', sizeOf } = item;
  for (const kind of ['barcode', 'sku'] as const) {
    const code = normalizeProductCode(item[kind]);
    if (code === normalizeProductCode(sizeOf?.[kind])) continue;
    const found = await findMarked(scope, kind, code, name, together);
    if (found) return found;
  }
  const ofProduct = sizeOf && (await findSize(scope, sizeOf, size, together));
  return ofProduct ?? findMarked(scope, 'name_form', searchForm(name), name, together);
}
