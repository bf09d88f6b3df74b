import { verticalPosService } from '@/apps/korvel/services/pos/verticalPosService';
import { featureMonitoringSnapshotService } from './featureMonitoringSnapshotService';
import {
  type OperationalOutbox,
  type OperationalScope,
  OUTBOX_ORDER,
  type OutboxHealth,
  type OutboxProgress,
} from './syncRegistry';

/** Kitchen orders, tickets and edition records. */
export const verticalOutbox: OperationalOutbox = {
  name: 'vertical',
  order: OUTBOX_ORDER.vertical,
  health: async ({ businessId }) => ({
    pendingCount: await verticalPosService.getPendingSyncCount(businessId),
  }),
  async upload({ businessId }) {
    const { synced, failed } = await verticalPosService.syncPending(businessId);
    const error =
      failed > 0 ? `${failed} kitchen/order update${failed === 1 ? '' : 's'} will retry` : undefined;
    return { synced, failed, error };
  },
};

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

interface SalesUploader {
  getPendingCount(): Promise<number>;
  syncPending(options: {
    maxBatches: number;
    onProgress: (progress: OutboxProgress) => void;
  }): Promise<{ synced: number; failed: number; errors: string[] }>;
}

/** Sales go up one batch a pass, so that everything else gets its turn. */
export const salesOutbox = (sales: SalesUploader): OperationalOutbox => ({
  name: 'sales',
  order: OUTBOX_ORDER.sales,
  health: async () => ({ pendingCount: await sales.getPendingCount() }),
  async upload(_scope, onProgress) {
    const { synced, failed, errors } = await sales.syncPending({ maxBatches: 1, onProgress });
    return { synced, failed, error: failed > 0 ? errors[0] : undefined };
  },
});

interface DrawerUploader {
  getPendingCurrentCount(businessId: string, branchId: string): Promise<number>;
  flushPendingCurrentDrawer(
    businessId: string,
    branchId: string,
  ): Promise<{ synced: boolean; pendingCount: number }>;
}

/** This device's own cash drawer. */
export const drawerOutbox = (drawers: DrawerUploader): OperationalOutbox => ({
  name: 'drawer',
  order: OUTBOX_ORDER.drawer,
  health: async ({ businessId, branchId }) => ({
    pendingCount: await drawers.getPendingCurrentCount(businessId, branchId),
  }),
  async upload({ businessId, branchId }) {
    const { synced, pendingCount } = await drawers
      .flushPendingCurrentDrawer(businessId, branchId)
      .catch(() => ({ synced: false, pendingCount: 1 }));
    const waits = !synced && pendingCount > 0;
    return { synced: synced ? 1 : 0, failed: 0, error: waits ? 'Cashbox update will retry' : undefined };
  },
});

/** Stock movements and transfers look after their own retries; the pass only nudges them. */
export const stockOutbox = (
  name: 'inventory' | 'transfers',
  health: (scope: OperationalScope) => Promise<OutboxHealth>,
  flush: () => Promise<unknown>,
): OperationalOutbox => ({
  name,
  order: OUTBOX_ORDER.stock,
  health,
  async upload() {
    await flush().catch(() => {});
    return undefined;
  },
});
