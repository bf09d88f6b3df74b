import { createJsonStore, createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import type { FeatureKey, FeatureSnapshot } from '@/apps/korvel/services/cloud/syncRegistry';

/** A branch in a few figures and rows a feature, for an owner who watches from another phone. */
export interface FeatureMonitoringSnapshot {
  businessId: string;
  branchId: string;
  features: Partial<Record<FeatureKey, FeatureSnapshot>>;
  sourceUpdatedAt: string;
  serverUpdatedAt?: string;
}

export type StoredSnapshot = FeatureMonitoringSnapshot | null;

const snapshotStores = (prefix: string, rebuildable: boolean) =>
  createJsonStoreFamily<StoredSnapshot>({
    prefix,
    rebuildable,
    keyOf: (businessId: string, branchId: string) => `${prefix}:${businessId}:${branchId}`,
    defaults: () => null,
    normalize: (stored) =>
      typeof stored === 'object' && stored !== null && 'features' in stored
        ? (stored as FeatureMonitoringSnapshot)
        : null,
    withoutBranch: (value, { businessId, branchId }) =>
      value?.businessId === businessId && value.branchId === branchId ? null : value,
  });

export const featureSnapshots = snapshotStores('korvel.feature-monitor.cache.v1', true);

/** The changed features that have not reached the cloud yet. */
export const waitingSnapshots = snapshotStores('korvel.feature-monitor.pending.v1', false);

export interface GoneWithReset extends BranchScope {
  epoch: number;
  events: readonly ActivityEvent[];
}

/**
 * What had yet to go to the cloud when this device heard of a reset. It went with everything else of the branch, and is nowhere but in this
 * list, until somebody puts that aside.
 */
export const goneWithResets = createJsonStore<readonly GoneWithReset[]>({
  key: 'korvel.goneWithResets.v1',
  defaults: () => [],
  owner: 'installation',
});
