import { useEffect, useEffectEvent } from 'react';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { forgetCopies } from '@/apps/korvel/offline/clinic/patientFilePlace';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { onConnectivityWhenIdle } from '@/apps/korvel/services/cloud/connectivityWhenIdle';
import { shareDiscountPolicy } from '@/apps/korvel/services/pos/discounts/largeDiscountPolicy';
import type { Workspace } from '@/apps/korvel/services/session/setup/workspaceResolution';
import { refreshBusinessProfileFromCloud } from '@/apps/korvel/services/workspace/businessProfile';
import { applyBusinessModuleLauncherBrand } from '@/apps/korvel/services/workspace/deviceMode';
import { hasUnsentSettings } from '@/apps/korvel/services/workspace/profileCloudCopy';
import { appState } from '@/platform/app/appState';

const FIRST_RETRY_MS = 5000;
const LONGEST_PAUSE_MS = 60_000;

const loadWorkspaceCreation = () => import('@/apps/korvel/services/session/setup/ownerWorkspaceCreation');

async function isWaitingForCloud(businessId: string): Promise<boolean> {
  const { hasWaitingWorkspaces } = await loadWorkspaceCreation();
  return (await hasWaitingWorkspaces()) || hasUnsentSettings(businessId);
}

/** A cloud that was down says nothing when it is back: what waits is tried again by itself. Answers how to stop. */
function retryWhileWaiting(businessId: string, update: () => Promise<void>): () => void {
  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pause = FIRST_RETRY_MS;
  const arm = () => {
    if (!stopped) timer = setTimeout(retry, pause);
  };
  async function retry() {
    const waits = peekDeviceOnline() !== false && (await isWaitingForCloud(businessId).catch(() => false));
    if (waits) await update();
    pause = waits ? Math.min(2 * pause, LONGEST_PAUSE_MS) : FIRST_RETRY_MS;
    arm();
  }
  arm();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}

/** Starts the work of a settled workspace: none of it is waited for, and none of it can fail a screen. */
export function useWorkspaceUpkeep({ businessId, branchId, vertical, loading }: Workspace): void {
  const access = useKorvelAccess();
  const verticalId = vertical.id;

  useEffect(() => {
    if (loading) return;
    applyBusinessModuleLauncherBrand(verticalId).catch(() => {});
  }, [verticalId, loading]);

  const { hasPatients } = vertical;
  useEffect(() => {
    if (loading || !hasPatients) return;
    // Papers of patients that were handed out before this start.
    forgetCopies().catch(() => {});
  }, [hasPatients, loading]);

  useEffect(() => {
    if (loading || !businessId || !branchId) return;
    shareDiscountPolicy({ businessId, branchId }).catch(() => {});
  }, [businessId, branchId, loading]);

  // A business that was set up without a network goes up first: until then the cloud has no profile of it.
  const update = useEffectEvent(async () => {
    const { sendWaitingWorkspaces } = await loadWorkspaceCreation();
    const owner = await sendWaitingWorkspaces();
    if (owner) access?.adoptUser({ userId: owner.userId, email: owner.email });
    await refreshBusinessProfileFromCloud(businessId);
  });

  useEffect(() => {
    if (loading || !businessId) return;
    const updateQuietly = () => update().catch(() => {});
    const stopRetrying = retryWhileWaiting(businessId, updateQuietly);
    const stopNetwork = onConnectivityWhenIdle((online) => {
      if (online) void updateQuietly();
    });
    const stopPhases = appState.subscribe((phase) => {
      if (phase === 'active') void updateQuietly();
    });
    return () => {
      stopRetrying();
      stopNetwork();
      stopPhases();
    };
  }, [businessId, loading]);
}
