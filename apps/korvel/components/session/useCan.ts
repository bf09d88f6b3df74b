import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { useVerifiedKorvelSession } from './KorvelAccessProvider';
import { useRoleRights } from './useRoleRights';

/**
 * Whether the person on screen may do this here and now, Cashier View included. Nobody may before it is known who they
 * are. A screen hides or locks its buttons by it; the service behind them asks `requireRight`.
 */
export function useCan(...rights: PermissionKey[]): boolean {
  const session = useVerifiedKorvelSession();
  const { isResolved, permissions } = useRoleRights(session?.role, session);
  return isResolved && rights.some((right) => permissions.includes(right));
}
