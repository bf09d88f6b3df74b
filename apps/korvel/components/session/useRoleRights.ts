import { useSyncExternalStore } from 'react';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import {
  type CashierViewState,
  cashierViewModeService,
} from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import type { RoleManagementState, RoleScope } from '@/apps/korvel/services/session/rights/roleRights';
import { isRoleActive, resolveRolePermissions } from '@/apps/korvel/services/session/rights/roleRights';

interface Rights {
  state: RoleManagementState | undefined;
  cashierView: boolean;
}

/** Kept beyond a screen, so that the next one draws its menu right at once. */
let known: Rights = { state: undefined, cashierView: false };
/** The answers that `known` was made of. */
let source: { state?: RoleManagementState; view?: CashierViewState } = {};
const listeners = new Set<() => void>();
let following = false;

/** Answers whether anything has changed. */
function take(state: RoleManagementState | undefined): boolean {
  const view = cashierViewModeService.getStateSync();
  if (state === source.state && view === source.view) return false;
  source = { state, view };
  // A new object each time: the rights depend on Cashier View too, which the state does not hold.
  known = { state: state && { ...state }, cashierView: view.active };
  return true;
}

/**
 * Answers the rights that are known. What was read before the first screen is drawn with it at once, and not
 * a second time.
 */
function latest(): Rights {
  if (!following && cashierViewModeService.isLoaded())
    take(roleManagementService.peekState() ?? source.state);
  return known;
}

async function readAgain() {
  const state = await roleManagementService.getState().catch(() => source.state);
  if (take(state)) for (const listener of [...listeners]) listener();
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
  const { state } = useSyncExternalStore(subscribe, latest);
  return (role) => isRoleActive(role, state, scope);
}

/**
 * Answers what the role may do in the branch now, as the access gate decides it. Until the owner's own
 * choices are read, these are the role's defaults: enough to draw a menu, too much to change a record with.
 */
export function useRoleRights(role: KorvelRole | undefined, scope: RoleScope | undefined) {
  const { state, cashierView } = useSyncExternalStore(subscribe, latest);
  return {
    isResolved: role !== undefined && state !== undefined,
    isActive: role !== undefined && isRoleActive(role, state, scope),
    permissions: role ? resolveRolePermissions(role, state, scope) : [],
    /**
     * Includes what they may do only once they have logged in with their own account: a menu leads there, and
     * the page says so.
     */
    withOwnAccount: role ? resolveRolePermissions(role, state, { ...scope, atMost: undefined }) : [],
    cashierView,
  };
}
