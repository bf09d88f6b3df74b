/*
 * Gives the screens below it the business, branch, name and trade they work in. What memory knows
 * is drawn at once; then the workspace is settled in the background, again after each change of
 * the profile, and names are refreshed once per basis. The basis is the session that the shown
 * workspace rests on: replacing it restarts both effects, and answers for an earlier one are
 * dropped.
 */
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { isSameWorkspace, type Workspace } from '@/apps/korvel/services/session/setup/workspaceResolution';
import {
  refreshPinnedNames,
  settleWorkspace,
  workspaceInMemory,
} from '@/apps/korvel/services/session/setup/workspaceSettling';
import {
  getCachedBusinessProfile,
  nameOfShop,
  subscribeBusinessProfileChanges,
} from '@/apps/korvel/services/workspace/businessProfile';
import { useWorkspaceUpkeep } from './useWorkspaceUpkeep';

export interface WorkspaceContext extends Workspace {
  /** Reads the device's selection and the business's profile again. */
  refreshWorkspace: () => void;
}

/**
 * Holds for components outside the provider: they see a workspace that stays loading, and a
 * refresh that does nothing.
 */
const BusinessWorkspace = createContext<WorkspaceContext>({
  businessId: 'local-business',
  branchId: 'main-branch',
  businessName: 'Korvel',
  vertical: getBusinessVertical(undefined),
  loading: true,
  refreshWorkspace: () => {},
});

export function useBusinessWorkspace(): WorkspaceContext {
  return useContext(BusinessWorkspace);
}

/** As customers know a branch, also one that nobody works in here. */
export function useShopName(branchId: string | undefined): string {
  const { businessId, branchId: here, businessName } = useBusinessWorkspace();
  if (!branchId || branchId === here) return businessName;
  const profile = getCachedBusinessProfile(businessId);
  // With no profile in the cache, the name of the current workspace has to do, even for another
  // branch.
  return profile ? nameOfShop(profile, branchId) : businessName;
}

/**
 * Compares by value, since a new session object with the same contents is no reason to settle
 * again. Two missing sessions are the same place.
 */
const isSamePlace = (a: KorvelSession | undefined, b: KorvelSession | undefined): boolean =>
  a?.userId === b?.userId &&
  a?.role === b?.role &&
  a?.businessId === b?.businessId &&
  a?.branchId === b?.branchId &&
  a?.businessName === b?.businessName &&
  a?.businessVertical === b?.businessVertical;

export function BusinessWorkspaceProvider({ children }: { children: ReactNode }) {
  const session = useVerifiedKorvelSession();
  // A new basis makes the workspace settle again.
  const [basis, setBasis] = useState(() => ({ session }));
  const [workspace, setWorkspace] = useState(() => workspaceInMemory(session));

  /** Memory answers on this very frame: nothing is ever drawn, or stored, under the workspace before. */
  function settleAgain() {
    // The object is new at each call, so the effects run again even if the session is the same, as
    // after refreshWorkspace.
    setBasis({ session });
    setWorkspace(workspaceInMemory(session));
  }
  // Setting state while rendering makes React drop this result and render again before the
  // children. The condition ends it: on the next pass the basis holds the present session.
  if (!isSamePlace(basis.session, session)) settleAgain();

  useEffect(() => {
    let superseded = false;
    const settle = () =>
      settleWorkspace(basis.session, (settled) => {
        if (superseded) return;
        // An equal workspace keeps its old object, so React has nothing new to draw.
        setWorkspace((current) => (isSameWorkspace(current, settled) ? current : settled));
      }).catch(() => {});
    settle();
    const unsubscribe = subscribeBusinessProfileChanges(settle);
    return () => {
      superseded = true;
      unsubscribe();
    };
  }, [basis]);

  useEffect(() => {
    let superseded = false;
    refreshPinnedNames(basis.session)
      .then((named) => {
        // The renewed session serves only to read the workspace from memory. The basis stays, or
        // the effects would start over.
        if (named && !superseded) setWorkspace(workspaceInMemory(named));
      })
      .catch(() => {});
    return () => {
      superseded = true;
    };
  }, [basis]);

  // Gets the workspace itself, not the context, as it is drawn beneath this provider.
  useWorkspaceUpkeep(workspace);

  return (
    <BusinessWorkspace value={{ ...workspace, refreshWorkspace: settleAgain }}>{children}</BusinessWorkspace>
  );
}
