import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { useBusinessWorkspace } from './BusinessWorkspaceProvider';

/** Whose figures a page shows, as soon as there are two branches: of one shop it would be one more word on each page. */
export function useBranchName(): string | undefined {
  const { businessId, branchId } = useBusinessWorkspace();
  const session = useVerifiedKorvelSession();
  const { value: branches = [] } = useLoaded({
    of: businessId,
    domains: ['workspace'],
    // A header that hears of it later changes its height, and moves the page below it.
    known: () => branchService.peekCachedBranches(businessId),
    load: () => branchService.getCachedBranches(businessId),
  });
  const own = branches.find(({ id }) => id === branchId);
  // A closed branch is in no list: whoever settles what is left there knows its name from their session.
  if (!own && branches.length > 0) return session?.branchId === branchId ? session.branchName : undefined;
  return branches.length > 1 ? own?.branchName : undefined;
}
