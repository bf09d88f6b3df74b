import type { KorvelSession } from '@/apps/korvel/offline/session/records';
// The queue of the audit trail enters itself.
import '@/apps/korvel/services/audit/auditOutbox';
import { registerDrawerMonitoring } from '@/apps/korvel/services/cash/drawerOutbox';
import { registerInvitationOutbox } from '@/apps/korvel/services/employees/invitationDelivery';
import { registerOwnerPins } from '@/apps/korvel/services/settings/ownerPins';
import { issueReportOutbox } from '@/apps/korvel/services/support/issueReports';
import { getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { supabase } from '@/platform/supabase';
import { isCloudKorvelSession } from './cloudSession';
import { featureMonitoringSnapshotService } from './featureMonitoringSnapshotService';
import { registerOwnFeatures } from './features/ownFeatures';
import { startModuleLifecycleSync } from './moduleSyncLifecycle';
import type { ModuleSyncScope } from './moduleSyncRecords';
import { monitoringOutbox } from './monitoringOutbox';
import { operationalSyncCoordinator } from './operationalSyncCoordinator';
import { requestOperationalSync } from './operationalSyncSignal';
import { connectRecordKinds } from './recordSync';
import { pulledModuleOf } from './syncModules';
import { registerModuleSyncAdapter, registerOperationalOutbox } from './syncRegistry';
import { workspaceAdapter } from './workspaceAdapter';

export interface SyncWorkspace {
  businessId: string;
  branchId: string;
  verticalId: string;
}

let registered = false;
/** What is being synced for whom; null while nothing is. */
let current: { key: string; stopPull: () => void } | null = null;

/** Before the first run: a dataset or a queue that nobody has registered is passed over. */
function registerOwnParts() {
  if (registered) return;
  registered = true;
  connectRecordKinds();
  registerModuleSyncAdapter(workspaceAdapter);
  registerOwnFeatures();
  registerOperationalOutbox(monitoringOutbox);
  registerOperationalOutbox(issueReportOutbox);
  registerOwnerPins();
  registerInvitationOutbox();
  registerDrawerMonitoring();
}

/**
 * Pulls for as long as the workspace's user is signed in to the cloud: without a sign-in the cloud tells nothing, and
 * one that comes back has missed what happened meanwhile.
 */
function pullWhileSignedIn(scope: ModuleSyncScope): () => void {
  let isSignedIn = false;
  let turn = 0;
  let stopPull = () => {};
  const end = () => {
    turn += 1;
    stopPull();
    stopPull = () => {};
  };
  const follow = async (userId: string | undefined) => {
    if (isSignedIn === (userId === scope.userId)) return;
    isSignedIn = !isSignedIn;
    end();
    if (!isSignedIn) return;
    const own = turn;
    // A device in a fixed role pulls by stricter rules, and its role may not have been read yet.
    await getDeviceMode();
    if (own !== turn) return;
    stopPull = startModuleLifecycleSync(scope);
    requestOperationalSync('reconnected');
  };
  const events = supabase?.auth.onAuthStateChange((_event, session) => void follow(session?.user.id));
  return () => {
    events?.data.subscription.unsubscribe();
    end();
  };
}

/**
 * Keeps a signed-in workspace and the cloud in step: pushes for the session, pulls for the workspace. Called again
 * with the same two it does nothing; with others it starts anew; without a cloud session it stops.
 */
export function startSync(session: KorvelSession | null | undefined, workspace: SyncWorkspace): void {
  if (!isCloudKorvelSession(session)) {
    stopSync();
    return;
  }
  const { userId, role } = session;
  const { businessId, branchId, verticalId } = workspace;
  const key = [userId, role, session.businessId, session.branchId, businessId, branchId, verticalId].join(
    ':',
  );
  if (current?.key === key) return;
  registerOwnParts();
  current?.stopPull();
  operationalSyncCoordinator.start(session);
  const module = pulledModuleOf(verticalId);
  const stopPull = pullWhileSignedIn({ module, businessId, branchId, userId });
  current = { key, stopPull };
}

export function stopSync(): void {
  if (!current) return;
  current.stopPull();
  current = null;
  operationalSyncCoordinator.start(null);
  featureMonitoringSnapshotService.stop();
}
