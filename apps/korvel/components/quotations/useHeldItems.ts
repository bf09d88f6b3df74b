import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { heldItems } from '@/apps/korvel/offline/orders/quotations/heldInBranch';

const NONE: ReadonlyMap<string, number> = new Map();

/** How much of each catalogue item is promised to customers who accepted a quotation. */
export function useHeldItems(): ReadonlyMap<string, number> {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const { value = NONE } = useLoaded({
    of: vertical.quotesOnPaper ? { businessId, branchId } : undefined,
    domains: ['operations'],
    load: () => heldItems({ businessId, branchId }),
  });
  return value;
}
