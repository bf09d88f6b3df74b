import { rememberChangeTime } from './changeTimes';
import { recordText } from './recordText';
import {
  VERTICAL_ENTITIES,
  type VerticalEntity,
  type VerticalPosCache,
  type VerticalRecord,
  type VerticalSyncMutation,
} from './verticalRecords';

const MAX_WAITING = 5000;

/** One record's key across the queue: whatever waits under it concerns the same record. */
export const mutationTarget = (mutation: Pick<VerticalSyncMutation, 'entityType' | 'entityId'>) =>
  `${mutation.entityType}:${mutation.entityId}`;

/** The copy that travels: it carries its composed identity, and a grant also its business. */
function uploadedCopy(entity: VerticalEntity, record: VerticalRecord, businessId: string): VerticalRecord {
  if (!entity.composed) return record;
  const copy = { ...record, id: entity.identify(record) };
  return entity.type === 'capability_grant' ? { ...copy, businessId } : copy;
}

function changedRecords(
  entity: VerticalEntity,
  before: readonly VerticalRecord[],
  after: readonly VerticalRecord[],
) {
  const changed = new Map<string, VerticalRecord>();
  if (before === after) return changed;
  let known: Map<string, VerticalRecord> | null = null;
  after.forEach((record, index) => {
    if (record === before[index]) return;
    known ??= new Map(before.map((old) => [entity.identify(old), old]));
    const id = entity.identify(record);
    const old = known.get(id);
    if (old === record || (old && recordText(old) === recordText(record))) return;
    changed.set(id, record);
  });
  return changed;
}

const randomSuffix = () => Math.random().toString(36).slice(2, 8);

/** The upserts that bring the cloud from one payload to the next. Removed records queue nothing. */
export function queueChanges(
  businessId: string,
  before: VerticalPosCache,
  after: VerticalPosCache,
  changedAt: string,
): VerticalSyncMutation[] {
  const prefix = `vpm-${Date.parse(changedAt).toString(36)}-`;
  return VERTICAL_ENTITIES.flatMap((entity) =>
    [...changedRecords(entity, before[entity.list], after[entity.list])].map(
      ([entityId, record]): VerticalSyncMutation => {
        rememberChangeTime(record, Date.parse(changedAt));
        return {
          id: prefix + randomSuffix(),
          idempotencyKey: `${businessId}:${entity.type}:${entityId}:${changedAt}`,
          businessId,
          branchId: record.branchId,
          entityType: entity.type,
          entityId,
          operation: 'upsert',
          payload: uploadedCopy(entity, record, businessId),
          status: 'pending',
          attempts: 0,
          createdAt: changedAt,
          updatedAt: changedAt,
        };
      },
    ),
  );
}

/** Entries that a service appended itself take the time of the update they came with, like all the others. */
export function stampAppended(
  queue: readonly VerticalSyncMutation[],
  before: readonly VerticalSyncMutation[],
  changedAt: string,
): VerticalSyncMutation[] {
  if (queue === before) return [...queue];
  const waiting = new Set(before.map((entry) => entry.id));
  return queue.map((entry) => {
    if (waiting.has(entry.id)) return entry;
    const kind = entry.operation === 'delete' ? ':delete' : '';
    return {
      ...entry,
      idempotencyKey: `${entry.businessId}:${mutationTarget(entry)}${kind}:${changedAt}`,
      createdAt: changedAt,
      updatedAt: changedAt,
    };
  });
}

/**
 * Keeps a queue that nobody empties from growing without end: the oldest entries go that a newer one of the same
 * record replaces. A record's only change always stays.
 */
export function trimQueue(queue: VerticalSyncMutation[]): VerticalSyncMutation[] {
  let surplus = queue.length - MAX_WAITING;
  if (surplus <= 0) return queue;
  const left = new Map<string, number>();
  for (const entry of queue) left.set(mutationTarget(entry), (left.get(mutationTarget(entry)) ?? 0) + 1);
  return queue.filter((entry) => {
    const target = mutationTarget(entry);
    const count = left.get(target) ?? 0;
    if (surplus <= 0 || count <= 1) return true;
    surplus -= 1;
    left.set(target, count - 1);
    return false;
  });
}
