import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { isCloudKorvelSession } from './cloudSession';
import { featureMonitoringSnapshotService } from './featureMonitoringSnapshotService';
import { registerOwnFeatures } from './features/ownFeatures';
import { startModuleLifecycleSync } from './moduleSyncLifecycle';
import { monitoringOutbox, verticalOutbox } from './operationalOutboxes';
import { operationalSyncCoordinator } from './operationalSyncCoordinator';
import { registerProjectionAdapters } from './projectionAdapters';
import { moduleKeyForVertical } from './syncModules';
import { registerOperationalOutbox } from './syncRegistry';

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
  registerProjectionAdapters();
  registerOwnFeatures();
  registerOperationalOutbox(verticalOutbox);
  registerOperationalOutbox(monitoringOutbox);
}

async function startPull(scope: Parameters<typeof startModuleLifecycleSync>[0], key: string) {
  // A device in a fixed role pulls by stricter rules, and its role may not have been read yet.
  await getDeviceMode();
  if (current?.key === key) current.stopPull = startModuleLifecycleSync(scope);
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
  current = { key, stopPull: () => {} };
  operationalSyncCoordinator.start(session);
  const module = moduleKeyForVertical(verticalId);
  if (module) void startPull({ module, businessId, branchId, userId }, key);
}

export function stopSync(): void {
  if (!current) return;
  current.stopPull();
  current = null;
  operationalSyncCoordinator.start(null);
  featureMonitoringSnapshotService.stop();
}
