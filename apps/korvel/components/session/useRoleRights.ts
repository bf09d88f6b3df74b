import { useSyncExternalStore } from 'react';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import {
  type RoleManagementState,
  type RoleScope,
  roleManagementService,
} from '@/apps/korvel/services/session/rights/roleManagementService';

interface Rights {
  state: RoleManagementState | undefined;
  cashierView: boolean;
}

/** Kept beyond a screen, so that the next one draws its menu right at once. */
let known: Rights = { state: undefined, cashierView: false };
const listeners = new Set<() => void>();
let following = false;

async function readAgain() {
  const state = await roleManagementService.getState().catch(() => known.state);
  // A new object each time: the rights depend on Cashier View too, which the state does not hold.
  known = { state: state && { ...state }, cashierView: cashierViewModeService.isActiveSync() };
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  if (!following) {
    following = true;
    roleManagementService.subscribe(readAgain);
    cashierViewModeService.subscribe(readAgain);
    void cashierViewModeService.load().then(readAgain, readAgain);
  }
  return () => {
    listeners.delete(listener);
  };
}

/** Which roles work in the branch now. */
export function useActiveRoles(scope: RoleScope | undefined): (role: KorvelRole) => boolean {
  const { state } = useSyncExternalStore(subscribe, () => known);
  return (role) => roleManagementService.isRoleActive(role, state, scope);
}

/**
 * What the role may do in the branch now, as the access gate decides it. Until the owner's own choices are read, these
 * are the role's defaults: enough to draw a menu, too much to change a record with.
 */
export function useRoleRights(role: KorvelRole | undefined, scope: RoleScope | undefined) {
  const { state, cashierView } = useSyncExternalStore(subscribe, () => known);
  return {
    isResolved: role !== undefined && state !== undefined,
    isActive: role !== undefined && roleManagementService.isRoleActive(role, state, scope),
    permissions: role ? roleManagementService.resolveRolePermissions(role, state, scope) : [],
    cashierView,
  };
}
