import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { CashDrawer } from '@/apps/korvel/offline/cash/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { joined } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';

/** Names a drawer by who opened the till. In a family, that may be the same account on every phone. */
export const nameOfDrawer = ({ cashierName, openedAt }: CashDrawer, isOwn?: string | false) =>
  joined(cashierName, openedAt && nearTimeText(openedAt), isOwn) || 'Other till';

/** The drawers among which a device without one has to choose. */
export const useOpenDrawers = ({ businessId, branchId }: BranchScope): readonly CashDrawer[] =>
  useLoaded({
    of: { businessId, branchId },
    domains: ['cashbox'],
    load: () => cashDrawerService.openDrawersOfOthers({ businessId, branchId }),
  }).value ?? [];
