import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { nextChangeTime } from '@/apps/korvel/offline/store/changeClock';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { listsText } from './recordText';
import { emptyVerticalPosCache, normalizeVerticalPosCache } from './verticalDefaults';
import { queueChanges, stampAppended, trimQueue } from './verticalQueue';
import {
  VERTICAL_ENTITIES,
  type VerticalEntityType,
  type VerticalPosCache,
  type VerticalRecord,
  type VerticalSyncMutation,
} from './verticalRecords';

const payloads = createJsonStoreFamily<VerticalPosCache>({
  prefix: 'ortano.vertical-pos.v1',
  keyOf: (businessId: string) => `ortano.vertical-pos.v1:${businessId}`,
  defaults: emptyVerticalPosCache,
  normalize: normalizeVerticalPosCache,
  encode: listsText,
});

const DOMAINS_OF: Partial<Record<VerticalEntityType, readonly string[]>> = {
  menu_item: ['products'],
  recipe: ['products', 'inventory'],
  modifier_group: ['products'],
  unit_conversion: ['products'],
  inventory_policy: ['inventory'],
  inventory_cost_state: ['inventory'],
  preparation_journal: ['inventory'],
};

function announce(queued: readonly VerticalSyncMutation[] = []) {
  const domains = queued.flatMap((entry) => DOMAINS_OF[entry.entityType] ?? []);
  cacheAsideService.publish(['operations', 'reports', ...new Set(domains)]);
}

const instant = (time: string | undefined) => Date.parse(time ?? '') || 0;

/** The business's records on this device. Unreadable data counts as none. */
export const loadVerticalPosCache = (businessId: string): Promise<VerticalPosCache> =>
  payloads.of(businessId).load();

/** Replaces the payload without waiting for updates under way; services change it through the operations below. */
export async function saveVerticalPosCache(
  businessId: string,
  payload: VerticalPosCache,
): Promise<VerticalPosCache> {
  const store = payloads.of(businessId);
  const complete = normalizeVerticalPosCache(payload);
  const updatedAt = await nextChangeTime(instant(store.peek()?.updatedAt));
  const saved = await store.save({ ...complete, updatedAt });
  announce();
  return saved;
}

/** Changes the business's records; every record that differs afterwards waits for upload. */
export async function updateVerticalPosCache(
  businessId: string,
  updater: (current: VerticalPosCache) => VerticalPosCache | Promise<VerticalPosCache>,
): Promise<VerticalPosCache> {
  let queued: VerticalSyncMutation[] = [];
  const saved = await payloads.of(businessId).update(async (current) => {
    const next = normalizeVerticalPosCache(await updater(current));
    const updatedAt = await nextChangeTime(instant(current.updatedAt));
    queued = queueChanges(businessId, current, next, updatedAt);
    const waiting = stampAppended(next.syncQueue, current.syncQueue, updatedAt);
    return { ...next, syncQueue: trimQueue([...waiting, ...queued]), updatedAt };
  });
  announce(queued);
  return saved;
}

/** Takes in what the cloud or another device of the branch has sent: queues nothing for upload. */
export async function mergeVerticalPosProjection(
  businessId: string,
  updater: (current: VerticalPosCache) => VerticalPosCache | Promise<VerticalPosCache>,
): Promise<VerticalPosCache> {
  let changed = false;
  const saved = await payloads.of(businessId).update(async (current) => {
    const next = await updater(current);
    changed = next !== current;
    if (!changed) return current;
    // What the cloud has sent may be ahead of this device's clock, and the next change must come after it.
    const updatedAt = await nextChangeTime(Math.max(instant(current.updatedAt), instant(next.updatedAt)));
    return { ...normalizeVerticalPosCache(next), updatedAt };
  });
  if (changed) announce();
  return saved;
}

export const updateVerticalPosSyncQueue = (
  businessId: string,
  change: (queue: VerticalSyncMutation[]) => VerticalSyncMutation[],
): Promise<VerticalPosCache> =>
  updateVerticalPosCache(businessId, (current) => ({ ...current, syncQueue: change(current.syncQueue) }));

export function clearVerticalPosMemory(businessId?: string): void {
  if (businessId === undefined) payloads.forgetAll();
  else payloads.of(businessId).forget();
}

/** Takes one branch's records and waiting changes out; what belongs to the whole business stays. */
export function purgeVerticalPosBranchScope(businessId: string, branchId: string): Promise<VerticalPosCache> {
  const others = <T extends VerticalRecord>(records: T[]) =>
    records.filter((record) => record.branchId !== branchId);
  return mergeVerticalPosProjection(businessId, (current) => {
    const purged = { ...current, auditEvents: others(current.auditEvents) };
    for (const { list, ofBranch } of VERTICAL_ENTITIES) {
      if (ofBranch) Object.assign(purged, { [list]: others(current[list]) });
    }
    purged.syncQueue = current.syncQueue.filter((entry) => entry.branchId !== branchId);
    return purged;
  });
}
