import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { hasVoidPin } from './voidPinService';

interface Need {
  label: string;
  route: string;
  /** The branch in which that page has to be opened. */
  at?: BranchRecord;
}

/**
 * Lists the steps that give the branch at hand its own prices, for people who may take them: a PIN of the
 * main branch first, and then the switch.
 */
export async function ownPricesNeed(): Promise<Need[]> {
  const session = await whoMay('settings.manage');
  if (!session) return [];
  const main = (await branchService.getCachedBranches(session.businessId)).find(({ isPrimary }) => isPrimary);
  const hasPin = main && (await hasVoidPin({ businessId: session.businessId, branchId: main.id }));
  return [
    // Each branch has a PIN of its own: one that is set here opens nothing there.
    ...(main && !hasPin && isOwnerHere(session.role)
      ? [{ label: 'Set the owner PIN in the main branch', route: '/korvel/settings?tab=Security', at: main }]
      : []),
    { label: 'Give this branch its own prices', route: '/korvel/settings?tab=Branches' },
  ];
}
