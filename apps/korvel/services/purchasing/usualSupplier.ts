import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import { readPurchaseOrder } from '@/apps/korvel/offline/purchasing/purchaseOrderState';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';

const LATEST = 30;

/** Who brought any of these last; or the only one there is. */
export async function findUsualSupplier(
  branch: BranchScope,
  productIds: readonly string[],
): Promise<string | undefined> {
  const { records: active } = await plainRecordService.page(
    suppliers,
    branch,
    { only: { status: 'active' } },
    { limit: 2 },
  );
  if (active.length < 2) return active[0]?.id;
  const latest = await purchaseOrders.find(branch, { order: 'created_at DESC', limit: LATEST });
  const before = latest
    .map(readPurchaseOrder)
    .find(({ items }) => items.some(({ productId }) => productIds.includes(productId)));
  const known = before && (await suppliers.get(branch, before.supplierId));
  return known?.status === 'active' ? known.id : undefined;
}
