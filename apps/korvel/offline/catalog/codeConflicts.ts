import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { takenCodeText } from './productCodes';

export interface CodeConflict {
  entity: 'product' | 'variant';
  id: string;
  /** "SKU ABC-1 already belongs to another product or variant in this branch." */
  message: string;
}

const ENTITIES = { products: 'product', variants: 'variant' } as const;

/**
 * The codes that the cloud refuses until this device gives the goods another one: somebody else's device was
 * first.
 */
export async function listProductCatalogSyncConflicts(scope: BranchScope): Promise<CodeConflict[]> {
  const rows = await readRows<{ queue: keyof typeof ENTITIES; id: string; last_error: string }>(
    `SELECT queue, id, last_error FROM waiting
     WHERE queue IN ('products', 'variants') AND blocked = 0 AND rests_until IS NOT NULL
       AND business_id = ? AND branch_id = ? ORDER BY place`,
    [scope.businessId, scope.branchId],
  );
  return rows.flatMap(({ queue, id, last_error }) => {
    const [, kind = '', code] = /^(SKU|Barcode) (\S+) already belongs/.exec(last_error ?? '') ?? [];
    const message = code && takenCodeText(kind === 'SKU' ? 'sku' : 'barcode', code);
    return message ? [{ entity: ENTITIES[queue], id, message }] : [];
  });
}
