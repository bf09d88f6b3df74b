import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { worksIn } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { useVerifiedKorvelSession } from './KorvelAccessProvider';
import { useCan } from './useCan';

/** Whether the person on screen may do this in all of these branches: of other ones, most only see it. */
export function useCanIn(
  branches: ReadonlyArray<Pick<BranchScope, 'branchId'>>,
  ...rights: PermissionKey[]
): boolean {
  const session = useVerifiedKorvelSession();
  const isAllowed = useCan(...rights);
  return isAllowed && session !== undefined && branches.every(({ branchId }) => worksIn(session, branchId));
}
