import { useEffect, useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isSomebodyLeaving } from '@/apps/korvel/offline/devices/sittings';
import { areGoodsComing } from '@/apps/korvel/offline/sync/syncCursors';
import { isCloudKorvelSession } from '@/apps/korvel/services/cloud/cloudSession';
import { onConnectivityWhenIdle } from '@/apps/korvel/services/cloud/connectivityWhenIdle';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';

/** The import brings along all that is synced, and so comes behind the first screen. */
async function loadSync() {
  // Whoever opens the till alone all day is heard from afar, too.
  await import('@/apps/korvel/services/sync/features/notificationFeature');
  return import('@/apps/korvel/services/sync/syncStart');
}

function useSync(isWanted: boolean, businessId: string, branchId: string) {
  const [sync, setSync] = useState<Awaited<ReturnType<typeof loadSync>>>();
  const isMissing = isWanted && !sync;
  useEffect(() => {
    if (!isMissing) return;
    // A browser that has no network to fetch the code with tries again when it has one.
    const begin = () => void loadSync().then(setSync, () => undefined);
    // A new device has nothing to show before.
    void areGoodsComing({ businessId, branchId }).then(
      (isNew) => isNew && begin(),
      () => undefined,
    );
    return onConnectivityWhenIdle(begin);
  }, [isMissing, businessId, branchId]);
  return sync;
}

/** Draws nothing: runs the sync of whoever is signed in, wherever they work. Mounted once, inside both providers. */
export function SyncHost() {
  const session = useVerifiedKorvelSession();
  const { businessId, branchId, vertical, loading } = useBusinessWorkspace();
  const verticalId = vertical.id;
  const sync = useSync(isSupabaseConfigured && isCloudKorvelSession(session), businessId, branchId);

  useEffect(() => {
    if (!session) sync?.stopSync();
    else if (!loading) sync?.startSync(session, { businessId, branchId, verticalId });
  }, [sync, session, businessId, branchId, verticalId, loading]);

  useEffect(() => sync?.stopSync, [sync]);

  // Data that only the last user may read has to go, though nobody works here: the app may have ended while
  // they logged out.
  const isEmpty = isSupabaseConfigured && !session && !sync;
  useEffect(() => {
    if (!isEmpty) return;
    const finish = async () => {
      if (await isSomebodyLeaving()) await loadSync();
    };
    return onConnectivityWhenIdle(() => void finish().catch(() => undefined));
  }, [isEmpty]);

  return null;
}
