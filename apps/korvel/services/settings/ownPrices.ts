import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { hasVoidPin } from './voidPinService';

/** What it takes to give the branch at hand its own prices, for whoever may: a PIN of the main branch first, and then the switch. */
export async function ownPricesNeed(): Promise<Array<{ label: string; route: string }>> {
  const session = await whoMay('settings.manage');
  if (!session) return [];
  const main = (await branchService.getCachedBranches(session.businessId)).find(({ isPrimary }) => isPrimary);
  const hasPin = main && (await hasVoidPin({ businessId: session.businessId, branchId: main.id }));
  return [
    ...(hasPin ? [] : [{ label: 'Set the owner PIN', route: '/korvel/settings?tab=Security' }]),
    { label: 'Give this branch its own prices', route: '/korvel/settings?tab=Branches' },
  ];
}
