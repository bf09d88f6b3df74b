import { type OperationalOutbox, OUTBOX_ORDER } from '@/apps/korvel/services/cloud/syncRegistry';
import { featureMonitoringSnapshotService } from './featureMonitoringSnapshotService';

/** What the owner sees of this branch on another phone. It is rebuilt on every change, so nothing is ever pending. */
export const monitoringOutbox: OperationalOutbox = {
  name: 'monitoring',
  order: OUTBOX_ORDER.monitoring,
  health: async () => ({ pendingCount: 0 }),
  async upload() {
    await featureMonitoringSnapshotService.publishNow().catch(() => {});
    return undefined;
  },
};
