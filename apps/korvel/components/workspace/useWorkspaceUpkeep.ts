import { useEffect, useEffectEvent } from 'react';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { onConnectivityChange } from '@/apps/korvel/services/sync/connectivity';
import { refreshBusinessProfileFromCloud } from '@/apps/korvel/services/workspace/businessProfile';
import { applyBusinessModuleLauncherBrand } from '@/apps/korvel/services/workspace/deviceMode';
import { sendWaitingWorkspaces } from '@/apps/korvel/services/workspace/ownerWorkspaceCreation';
import { warmStartupSnapshots } from '@/apps/korvel/services/workspace/startupWarmup';
import type { Workspace } from '@/apps/korvel/services/workspace/workspaceResolution';
import { appState } from '@/platform/appState';

/** What a settled workspace sets going: none of it is waited for, and none of it can fail a screen. */
export function useWorkspaceUpkeep({ businessId, branchId, vertical, loading }: Workspace): void {
  const access = useKorvelAccess();
  const verticalId = vertical.id;

  useEffect(() => {
    if (loading) return;
    applyBusinessModuleLauncherBrand(verticalId).catch(() => {});
    warmStartupSnapshots(businessId, branchId);
  }, [businessId, branchId, verticalId, loading]);

  // A business that was set up without a network goes up first: until then the cloud has no profile of it.
  const update = useEffectEvent(async () => {
    const owner = await sendWaitingWorkspaces();
    if (owner) access?.adoptUser({ userId: owner.userId, email: owner.email });
    await refreshBusinessProfileFromCloud(businessId);
  });

  useEffect(() => {
    if (loading || !businessId) return;
    const updateQuietly = () => void update().catch(() => {});
    const stopNetwork = onConnectivityChange((online) => online && updateQuietly());
    const stopPhases = appState.subscribe((phase) => phase === 'active' && updateQuietly());
    return () => {
      stopNetwork();
      stopPhases();
    };
  }, [businessId, loading]);
}
