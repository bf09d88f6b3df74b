import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { useBusinessWorkspace } from './BusinessWorkspaceProvider';

/** Whose figures a page shows, as soon as there are two branches: of one shop it would be one more word on each page. */
export function useBranchName(): string | undefined {
  const { businessId, branchId } = useBusinessWorkspace();
  const { value: branches = [] } = useLoaded({
    of: businessId,
    domains: ['workspace'],
    load: () => branchService.getCachedBranches(businessId),
  });
  return branches.length > 1 ? branches.find(({ id }) => id === branchId)?.branchName : undefined;
}
