import { changeTimeOf, rememberChangeTime } from './changeTimes';
import { sameRecord } from './sameRecord';
import { completeVerticalRecord } from './verticalDefaults';
import { mutationTarget } from './verticalQueue';
import {
  type VerticalEntity,
  type VerticalPosCache,
  type VerticalRecord,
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

export const changedAtOf = (row: PulledVerticalRow): number => {
  const time = Date.parse(row.changedAt);
  return Number.isFinite(time) ? time : Number.NEGATIVE_INFINITY;
};

/** Kitchen records count their own writes; where both copies do, the count decides before the clocks. */
function newerRevision(a: VerticalRecord, b: VerticalRecord): number {
  return typeof a.revision === 'number' && typeof b.revision === 'number' ? a.revision - b.revision : 0;
}

/** The newest row of every record, newest first. */
export function newestRows(rows: readonly PulledVerticalRow[]): PulledVerticalRow[] {
  const newest = new Map<string, PulledVerticalRow>();
  for (const row of rows) {
    const target = `${row.entityType}:${row.entityId}`;
    const known = newest.get(target);
    const order = known
      ? newerRevision(row.payload, known.payload) || changedAtOf(row) - changedAtOf(known)
      : 1;
    if (order > 0 || (order === 0 && known && row.id > known.id)) newest.set(target, row);
  }
  return [...newest.values()].sort((a, b) => changedAtOf(b) - changedAtOf(a));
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
  /** Rows of records whose own change still waits for upload. */
  leftAlone: PulledVerticalRow[];
}

/** Takes the newest rows into the payload, except where this device has something newer or still unsent. */
export function mergeVerticalRows(
  businessId: string,
  current: VerticalPosCache,
  rows: readonly PulledVerticalRow[],
): VerticalMerge {
  const waiting = new Set(current.syncQueue.map(mutationTarget));
  const lists = new Map<VerticalEntity, Map<string, VerticalRecord>>();
  const changed = new Set<VerticalEntity>();
  const taken: PulledVerticalRow[] = [];
  const leftAlone: PulledVerticalRow[] = [];

  for (const row of rows) {
    const entity = verticalEntity(row.entityType);
    if (!entity) continue;
    if (waiting.has(`${row.entityType}:${row.entityId}`)) {
      leftAlone.push(row);
      continue;
    }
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
    if (local && changeTimeOf(local) === changedAtOf(row)) continue;
    const received = localCopy(entity, row.payload);
    const record = local && sameRecord(local, received) ? local : received;
    rememberChangeTime(record, changedAtOf(row));
    if (record === local) continue;
    records.set(row.entityId, record);
    changed.add(entity);
  }

  if (changed.size === 0) return { payload: current, taken, leftAlone };
  const newest = Math.max(...taken.map(changedAtOf));
  const payload = { ...current };
  if (newest > Date.parse(current.updatedAt)) payload.updatedAt = new Date(newest).toISOString();
  for (const entity of changed)
    Object.assign(payload, { [entity.list]: [...(lists.get(entity)?.values() ?? [])] });
  return { payload, taken, leftAlone };
}
