import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { sharesOf } from '@/apps/korvel/services/workspace/inventorySharing';
import { openCloud } from '@/platform/cloud/openCloud';

export interface StockElsewhere {
  branch_id: string;
  branch_name: string;
  /** Null: nobody has counted them there, or, without a unit, the branch doesn't sell them. */
  quantity: number | null;
  unit: string | null;
}

const PATIENCE_MS = 8000;

/**
 * Answers how much the branches have of these goods that share their stock with this one. "offline": only the
 * cloud knows.
 */
export async function stockElsewhere(
  { businessId, branchId }: BranchScope,
  itemId: string,
): Promise<readonly StockElsewhere[] | 'offline'> {
  if (sharesOf(await getBusinessProfile(businessId), branchId).length === 0) return [];
  const cloud = await openCloud().catch(() => null);
  const asked = cloud
    ?.rpc('korvel_shared_stock', { p_branch_id: branchId, p_item_id: itemId })
    .abortSignal(AbortSignal.timeout(PATIENCE_MS));
  return (await asked)?.data ?? 'offline';
}
