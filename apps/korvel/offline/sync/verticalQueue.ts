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

/** One record's key: all changes under it concern the same record. */
export const mutationTarget = ({ entityType, entityId }: { entityType: string; entityId: string }) =>
  `${entityType}:${entityId}`;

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
  const changed = new Map<string, { record: VerticalRecord; old?: VerticalRecord }>();
  if (before === after) return changed;
  let known: Map<string, VerticalRecord> | null = null;
  after.forEach((record, index) => {
    if (record === before[index]) return;
    known ??= new Map(before.map((old) => [entity.identify(old), old]));
    const id = entity.identify(record);
    const old = known.get(id);
    if (old === record || (old && recordText(old) === recordText(record))) return;
    changed.set(id, { record, old });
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
  const waiting = new Map(before.syncQueue.map((entry) => [mutationTarget(entry), entry]));
  const prefix = `vpm-${Date.parse(changedAt).toString(36)}-`;
  return VERTICAL_ENTITIES.flatMap((entity) =>
    [...changedRecords(entity, before[entity.list], after[entity.list])].map(
      ([entityId, { record, old }]): VerticalSyncMutation => {
        rememberChangeTime(record, Date.parse(changedAt));
        const unsent = waiting.get(mutationTarget({ entityType: entity.type, entityId }));
        const base = unsent ? unsent.base : old && uploadedCopy(entity, old, businessId);
        return {
          id: prefix + randomSuffix(),
          idempotencyKey: `${businessId}:${entity.type}:${entityId}:${changedAt}`,
          businessId,
          branchId: record.branchId,
          entityType: entity.type,
          entityId,
          operation: 'upsert',
          payload: uploadedCopy(entity, record, businessId),
          ...(base && { base }),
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

/** Without the changes that a later one of the same record replaces: it carries all that they would tell. */
export function newestChanges(queue: VerticalSyncMutation[]): VerticalSyncMutation[] {
  const newest = new Map(queue.map((entry) => [mutationTarget(entry), entry]));
  if (newest.size === queue.length) return queue;
  return queue.filter((entry) => newest.get(mutationTarget(entry)) === entry);
}

/** Keeps a queue that nobody empties from growing without end, but never at the price of a record's only change. */
export const trimQueue = (queue: VerticalSyncMutation[]): VerticalSyncMutation[] =>
  queue.length > MAX_WAITING ? newestChanges(queue) : queue;
