import { useEffect, useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isCloudKorvelSession } from '@/apps/korvel/services/sync/cloudSession';
import { onConnectivityChange } from '@/apps/korvel/services/sync/connectivity';

/** It brings along whatever is synced, and so is loaded behind the first screen, for a business in the cloud alone. */
const loadSync = () => import('@/apps/korvel/services/sync/syncStart');

function useSync(isWanted: boolean) {
  const [sync, setSync] = useState<Awaited<ReturnType<typeof loadSync>>>();
  const isMissing = isWanted && !sync;
  useEffect(() => {
    if (!isMissing) return;
    return onConnectivityChange(() => {
      // Without its code there is no sync; the next change of the network asks for it again.
      loadSync().then(setSync, () => undefined);
    });
  }, [isMissing]);
  return sync;
}

/** Draws nothing: runs the sync of whoever is signed in, wherever they work. Mounted once, inside both providers. */
export function SyncHost() {
  const session = useVerifiedKorvelSession();
  const { businessId, branchId, vertical, loading } = useBusinessWorkspace();
  const verticalId = vertical.id;
  const sync = useSync(isCloudKorvelSession(session));

  useEffect(() => {
    if (!session) sync?.stopSync();
    else if (!loading) sync?.startSync(session, { businessId, branchId, verticalId });
  }, [sync, session, businessId, branchId, verticalId, loading]);

  useEffect(() => sync?.stopSync, [sync]);

  return null;
}
