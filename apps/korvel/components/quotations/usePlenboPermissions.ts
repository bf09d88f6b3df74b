import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import {
  type PermissionSlices,
  plenboPermissions,
} from '@/apps/korvel/services/session/rights/plenboPermissions';

/** What the person on screen may do with quotations and accounts. The services ask again. */
export function usePlenboPermissions(): PermissionSlices {
  const session = useVerifiedKorvelSession();
  const { isResolved, permissions } = useRoleRights(session?.role, session);
  return plenboPermissions((right) => isResolved && permissions.includes(right));
}
