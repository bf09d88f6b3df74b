/*
 * Refuses goods whose SKU or barcode already belongs to another product or variant of the same
 * branch. Goods are grouped by branch, and each kind of code is checked against the stored owners
 * as well as against the rest of the batch. For a change, newCodesOf first blanks the codes that
 * stay as they were, and its result is what should go into the check.
 */
import { findCodeOwners } from '@/apps/korvel/offline/catalog/catalogSearch';
import {
  type CodeKind,
  normalizeProductCode,
  takenCodeText,
} from '@/apps/korvel/offline/catalog/productCodes';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';

type Coded = Pick<CatalogProduct | CatalogVariant, 'id' | 'businessId' | 'branchId' | 'sku' | 'barcode'>;

async function requireFree(
  kind: CodeKind,
  scope: Pick<Coded, 'businessId' | 'branchId'>,
  goods: readonly Coded[],
  together: Together,
) {
  const codes = goods.map((record) => normalizeProductCode(record[kind]));
  const owners = await findCodeOwners(scope, kind, codes, together);
  // Codes claimed earlier in this batch, which the stored owners needn't include. With goods a and
  // b both on 480, a passes and is noted here, then b finds a and throws.
  const given = new Map<string, string>();
  goods.forEach(({ id }, index) => {
    const code = codes[index];
    if (!code) return;
    // A record's own id doesn't count as another owner, so saving it again with its code passes.
    const others = [...(owners.get(code) ?? []), given.get(code)].filter((owner) => owner && owner !== id);
    if (others.length > 0) {
      throw new WrongFields<Coded>({ [kind]: takenCodeText(kind, code) });
    }
    given.set(code, id);
  });
}

/** Within a branch no two products or variants, archived ones included, share a SKU, and none a barcode. */
export async function requireFreeCodes(goods: readonly Coded[], together: Together): Promise<void> {
  for (const branchId of new Set(goods.map((record) => record.branchId))) {
    const ofBranch = goods.filter((record) => record.branchId === branchId);
    const businessId = ofBranch[0]?.businessId ?? '';
    for (const kind of ['sku', 'barcode'] as const) {
      await requireFree(kind, { businessId, branchId }, ofBranch, together);
    }
  }
}

/**
 * Leaves only new codes to be tested: goods whose code another device gave away as well can still get a new
 * price.
 */
export function newCodesOf(before: Coded, { sku, barcode, ...after }: Coded): Coded {
  // Both sides are normalized, so a code that differs only in spelling counts as unchanged.
  const isNew = (kind: CodeKind, code: string | undefined) =>
    normalizeProductCode(code) !== normalizeProductCode(before[kind]);
  return {
    ...after,
    sku: isNew('sku', sku) ? sku : undefined,
    barcode: isNew('barcode', barcode) ? barcode : undefined,
  };
}
