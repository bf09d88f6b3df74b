import { changeTimeOf, rememberChangeTime } from './changeTimes';
import { sameRecord } from './sameRecord';
import { completeVerticalRecord } from './verticalDefaults';
import { mutationTarget } from './verticalQueue';
import {
  type VerticalEntity,
  type VerticalPosCache,
  type VerticalRecord,
  type VerticalSyncMutation,
  verticalEntity,
} from './verticalRecords';

/** One change of a record as the cloud keeps it. */
export interface PulledVerticalRow {
  id: string;
  entityType: string;
  entityId: string;
  operation: string;
  payload: VerticalRecord;
  changedAt: string;
}

export const changedAtOf = (row: Pick<PulledVerticalRow, 'changedAt'>): number => {
  const time = Date.parse(row.changedAt);
  return Number.isFinite(time) ? time : Number.NEGATIVE_INFINITY;
};

/** Kitchen records count their own writes; where both copies do, the count decides before the clocks. */
function newerRevision(a: VerticalRecord, b: VerticalRecord): number {
  return typeof a.revision === 'number' && typeof b.revision === 'number' ? a.revision - b.revision : 0;
}

type Dated = Pick<PulledVerticalRow, 'id' | 'changedAt'>;

/** Above 0 when the first row is the later one. Of two in the same millisecond, every device must choose the same. */
const compareChanges = (a: Dated, b: Dated): number =>
  changedAtOf(a) - changedAtOf(b) || (a.id === b.id ? 0 : a.id > b.id ? 1 : -1);

/** The newest row of every record, newest first. */
export function newestRows(rows: readonly PulledVerticalRow[]): PulledVerticalRow[] {
  const newest = new Map<string, PulledVerticalRow>();
  for (const row of rows) {
    const target = mutationTarget(row);
    const known = newest.get(target);
    if (!known || (newerRevision(row.payload, known.payload) || compareChanges(row, known)) > 0) {
      newest.set(target, row);
    }
  }
  return [...newest.values()].sort((a, b) => compareChanges(b, a));
}

function localCopy(entity: VerticalEntity, payload: VerticalRecord): VerticalRecord {
  if (!entity.composed) return completeVerticalRecord(entity.list, payload);
  const { id: _composed, ...record } = payload;
  return record;
}

/** True when this device's copy stays: it is the newer one. */
function keepsLocal(local: VerticalRecord, row: PulledVerticalRow): boolean {
  const revisions = newerRevision(local, row.payload);
  if (revisions !== 0) return revisions > 0;
  const known = changeTimeOf(local);
  return known !== undefined && known > changedAtOf(row);
}

export interface VerticalMerge {
  /** The very payload that was given when nothing differs. */
  payload: VerticalPosCache;
  /** The rows that hold afterwards. */
  taken: PulledVerticalRow[];
}

/**
 * What still waits for upload, without the entries that are among the rows: those have arrived, whatever became of
 * the cloud's answer.
 */
function stillWaiting(
  queue: VerticalSyncMutation[],
  rows: readonly PulledVerticalRow[],
): VerticalSyncMutation[] {
  if (queue.length === 0) return queue;
  const received = new Map(rows.map((row) => [`${mutationTarget(row)}:${changedAtOf(row)}`, row]));
  const waiting = queue.filter((entry) => {
    const row = received.get(`${mutationTarget(entry)}:${Date.parse(entry.createdAt)}`);
    return row?.operation !== entry.operation || !sameRecord(row.payload, entry.payload);
  });
  return waiting.length === queue.length ? queue : waiting;
}

/** Takes the newest rows into the payload, except where this device has something newer or still unsent. */
export function mergeVerticalRows(
  businessId: string,
  current: VerticalPosCache,
  rows: readonly PulledVerticalRow[],
): VerticalMerge {
  const syncQueue = stillWaiting(current.syncQueue, rows);
  const waiting = new Set(syncQueue.map(mutationTarget));
  const lists = new Map<VerticalEntity, Map<string, VerticalRecord>>();
  const changed = new Set<VerticalEntity>();
  const taken: PulledVerticalRow[] = [];

  for (const row of newestRows(rows)) {
    const entity = verticalEntity(row.entityType);
    if (!entity) continue;
    // After its upload the cloud is asked again which copy holds.
    if (waiting.has(mutationTarget(row))) continue;
    let records = lists.get(entity);
    if (!records) {
      const stored: VerticalRecord[] = current[entity.list];
      records = new Map(stored.map((record) => [entity.identify(record), record]));
      lists.set(entity, records);
    }
    const local = records.get(row.entityId);
    if (local && keepsLocal(local, row)) continue;
    if (row.operation === 'delete') {
      taken.push(row);
      if (records.delete(row.entityId)) changed.add(entity);
      continue;
    }
    if (!row.payload.id || (row.payload.businessId ?? businessId) !== businessId) continue;
    taken.push(row);
    const received = localCopy(entity, row.payload);
    const record = local && sameRecord(local, received) ? local : received;
    rememberChangeTime(record, changedAtOf(row));
    if (record === local) continue;
    records.set(row.entityId, record);
    changed.add(entity);
  }

  if (changed.size === 0 && syncQueue === current.syncQueue) return { payload: current, taken };
  const newest = taken.reduce((latest, row) => Math.max(latest, changedAtOf(row)), Number.NEGATIVE_INFINITY);
  const payload = { ...current, syncQueue };
  if (newest > Date.parse(current.updatedAt)) payload.updatedAt = new Date(newest).toISOString();
  for (const entity of changed)
    Object.assign(payload, { [entity.list]: [...(lists.get(entity)?.values() ?? [])] });
  return { payload, taken };
}
