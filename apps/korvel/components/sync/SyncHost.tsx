import { useEffect } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { startSync, stopSync } from '@/apps/korvel/services/sync/syncStart';

/** Draws nothing: runs the sync of whoever is signed in, wherever they work. Mounted once, inside both providers. */
export function SyncHost() {
  const session = useVerifiedKorvelSession();
  const { businessId, branchId, vertical, loading } = useBusinessWorkspace();
  const verticalId = vertical.id;

  useEffect(() => {
    if (!session) stopSync();
    else if (!loading) startSync(session, { businessId, branchId, verticalId });
  }, [session, businessId, branchId, verticalId, loading]);

  useEffect(() => stopSync, []);

  return null;
}
