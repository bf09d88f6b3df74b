import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { type CashDrawer, NEXT_TILL } from '@/apps/korvel/offline/cash/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { cashDrawerService, type OpenDrawers } from '@/apps/korvel/services/cash/cashDrawerService';
import { joined } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';

/** Names a drawer by who opened the till. In a family, that may be the same account on every phone. */
export const nameOfDrawer = ({ posUnitId, cashierName, openedAt }: CashDrawer, isOwn?: string | false) =>
  posUnitId === NEXT_TILL
    ? 'The next one to open'
    : joined(cashierName, openedAt && nearTimeText(openedAt), isOwn) || 'Other till';

const NONE: OpenDrawers = { own: '', drawers: [] };

export const useOpenDrawers = ({ businessId, branchId }: BranchScope): OpenDrawers =>
  useLoaded({
    of: { businessId, branchId },
    domains: ['cashbox'],
    load: () => cashDrawerService.listOpenDrawers({ businessId, branchId }),
  }).value ?? NONE;
