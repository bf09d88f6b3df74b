import '@/apps/korvel/offline/everyRecordKind';
import { branchPins } from '@/apps/korvel/offline/settings/sharedPinRecords';
import {
  type CopiedRows,
  copiedTables,
  discardFile,
  type NextFile,
  openNextFile,
  readRows,
  replaceFile,
  type Together,
} from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { nextChangeTime } from '@/apps/korvel/offline/store/changeClock';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { placeKey, queuedTimes, removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { branchResetEpochKey, EPOCH_PREFIX } from '@/apps/korvel/offline/sync/branchEpochs';
import { joinLists } from '@/apps/korvel/offline/sync/joinLists';
import { takeWaitingForSent } from '@/apps/korvel/offline/sync/sentCopies';
import {
  begunAgain,
  heardByBoth,
  type ModuleSyncCursor,
  pulledBranches,
  whileNobodyPulls,
  withoutDataset,
} from '@/apps/korvel/offline/sync/syncCursors';
import { forgetMemoryCopies } from '@/apps/korvel/services/sync/localOperationalResetService';
import type { KeyValueChanges } from '@/platform/storage/keyValueStore';
import type { SqlExecutor, SqlValue } from '@/platform/storage/sqlite';
import { type BackupIndex, type PiecePlace, piecesOf, readPiece } from './backupForm';
import { announceValues, copyValues, valuesAfterRestore } from './backupValues';
import { withOwnAddresses } from './pictures';
import { privateKinds } from './privateKinds';

const ROWS_AT_ONCE = 500;
const PIECES_AT_ONCE = 8;

type Kind = ReturnType<typeof recordKinds>[number];

async function copyRows(
  { name, copied }: { name: string; copied: CopiedRows },
  from: Pick<SqlExecutor, 'all'>,
  to: SqlExecutor,
  condition: string,
  params: readonly SqlValue[],
) {
  for (let after = 0; ; ) {
    const rows = await from.all<{ place: number; line: string }>(
      `SELECT rowid AS place, ${copied.line} AS line FROM ${name} t WHERE rowid > ? AND (${condition})
       ORDER BY rowid LIMIT ${ROWS_AT_ONCE}`,
      [after, ...params],
    );
    const lines = rows.map(({ line }) => line);
    if (lines.length > 0) await copied.putBack(lines, to);
    const last = rows.at(-1);
    if (!last || rows.length < ROWS_AT_ONCE) return;
    after = last.place;
  }
}

interface Unsent {
  businessId: string;
  /** Branches that were reset after this device last heard of them: what it has yet to send is from before. */
  outdated: readonly string[];
}

const ofUnsent = (kind: string, { businessId, outdated }: Unsent) => ({
  condition: `business_id = ? AND branch_id NOT IN (${placeholders(outdated.length)})
    AND id IN (SELECT id FROM waiting WHERE queue = '${kind}' AND business_id = ?)`,
  params: [businessId, ...outdated, businessId],
});

/**
 * Finds out about records that wait here and that sums hold. `missing` are those that the restored file
 * lacks. Those that `arrived` it has from the cloud, which took them and whose answer was lost: its sums hold
 * them already.
 */
async function unsentOf({ name, getMany }: Kind, unsent: Unsent, from: SqlExecutor, next: Together) {
  const { businessId } = unsent;
  const { condition, params } = ofUnsent(name, unsent);
  const rows = await from.all<{ id: string }>(
    `SELECT id FROM ${name} WHERE ${condition} ORDER BY rowid`,
    params,
  );
  const ids = rows.map(({ id }) => id);
  const known = new Set((await getMany({ businessId }, ids, next)).map(({ id }) => id));
  const places = [...known].map((id) => ({ businessId, id }));
  const waiting = await queuedTimes(name, places, next);
  return {
    missing: ids.filter((id) => !known.has(id)),
    arrived: places.filter((place) => !waiting.has(placeKey(place))),
  };
}

/**
 * Joins the waiting records with those in the file. Each copy may have what the other lacks: items of a list
 * that only grows, or the date that the cloud has given a sale. The cursor of the file has passed that, so
 * that no pull would bring it again.
 */
async function joinUnsent(kind: Kind, unsent: Unsent, from: SqlExecutor, next: Together) {
  const { condition, params } = ofUnsent(kind.name, unsent);
  const rows = await from.all<{ value: string }>(
    `SELECT value FROM ${kind.name} WHERE ${condition} ORDER BY rowid`,
    params,
  );
  const lists = Object.keys(kind.options.grows ?? {});
  const resolve = kind.options.cloud?.resolve;
  for (const slice of inSlices(rows, ROWS_AT_ONCE)) {
    const mine = slice.map(({ value }): BusinessRecord => JSON.parse(value));
    const theirs = await kind.getMany(
      unsent,
      mine.map(({ id }) => id),
      next,
    );
    const known = new Map(theirs.map((record) => [record.id, record]));
    const joined = mine.map((record) => {
      const other = known.get(record.id);
      if (!other) return { record, base: null };
      return { record: resolve?.(record, other, true) ?? joinLists(record, other, lists), base: null };
    });
    await kind.sync.write(joined, next);
  }
}

/**
 * Carries over what the live file has and no backup can know: other businesses, the device's own counters,
 * and what has yet to reach the cloud. A business that no cloud knows is as the backup says.
 */
async function carryOver(unsent: Unsent, isInCloud: boolean, from: SqlExecutor, to: SqlExecutor) {
  const { businessId, outdated } = unsent;
  const kinds = new Map(recordKinds().map((kind) => [kind.name, kind]));
  const next: Together = { sql: to, domains: new Set(), afterwards: new Set() };
  const arrived = new Map<string, Awaited<ReturnType<typeof unsentOf>>['arrived']>();
  for (const kind of isInCloud ? kinds.values() : []) {
    if (kind.options.count) arrived.set(kind.name, (await unsentOf(kind, unsent, from, next)).arrived);
  }
  for (const table of copiedTables()) {
    // Two ranges of the key: "another one" would read the whole table, while the tills wait.
    for (const others of ['business_id < ?', 'business_id > ?']) {
      const isAny = await from.first(`SELECT 1 FROM ${table.name} WHERE ${others} LIMIT 1`, [businessId]);
      if (isAny) await copyRows(table, from, to, others, [businessId]);
    }
    const kind = kinds.get(table.name);
    if (kind?.options.survivesRestore) await copyRows(table, from, to, 'business_id = ?', [businessId]);
    if (!isInCloud || table.name === 'sync_cursors') continue;
    if (!kind) {
      const condition = `business_id = ? AND branch_id NOT IN (${placeholders(outdated.length)})`;
      await copyRows(table, from, to, condition, [businessId, ...outdated]);
      continue;
    }
    if (kind.options.grows || (kind.options.cloud?.resolve && !kind.options.count)) {
      await joinUnsent(kind, unsent, from, next);
      continue;
    }
    const { count } = kind.options;
    const missing = count ? (await unsentOf(kind, unsent, from, next)).missing : [];
    const { condition, params } = ofUnsent(table.name, unsent);
    await copyRows(table, from, to, condition, params);
    const added = new Map(
      (await kind.getMany({ businessId }, missing, next)).map((record) => [record.id, record]),
    );
    // The missing records are counted in the order in which they were made.
    await count?.(
      missing.flatMap((id) => added.get(id) ?? []),
      next,
    );
  }
  for (const [kind, places] of arrived) await removeWaiting(kind, places, next);
}

/** Everything of the other branches is as the device has it. */
async function keepOtherBranches(businessId: string, branchId: string, from: SqlExecutor, to: SqlExecutor) {
  const others = "business_id = ? AND branch_id NOT IN ('', ?)";
  for (const table of copiedTables()) {
    if (table.name === 'sync_cursors') continue;
    await to.run(`DELETE FROM ${table.name} WHERE ${others}`, [businessId, branchId]);
    await copyRows(table, from, to, others, [businessId, branchId]);
  }
  await lowerCursors(businessId, branchId, from, to);
}

const cursorsIn = async (businessId: string, sql: Pick<SqlExecutor, 'all'>): Promise<ModuleSyncCursor[]> => {
  const rows = await sql.all<{ cursor: string }>('SELECT cursor FROM sync_cursors WHERE business_id = ?', [
    businessId,
  ]);
  return rows.map(({ cursor }) => JSON.parse(cursor));
};

const putCursor = (cursor: ModuleSyncCursor, sql: SqlExecutor) =>
  sql.run('INSERT OR REPLACE INTO sync_cursors VALUES (?, ?, ?, ?)', [
    cursor.module,
    cursor.businessId,
    cursor.branchId,
    JSON.stringify(cursor),
  ]);

/**
 * Lowers the cursors after one branch was restored. What belongs to the whole business is older now in every
 * branch: the others go on from the oldest place that the backup knows, and read again what it had not heard
 * of. The restored branch goes on from its own place there, or begins again.
 */
async function lowerCursors(businessId: string, branchId: string, from: SqlExecutor, to: SqlExecutor) {
  const restored = await cursorsIn(businessId, to);
  const lowest = (dataset: string) =>
    Math.min(...restored.flatMap(({ versions }) => versions[dataset] || []), Number.POSITIVE_INFINITY);
  const lowered = (cursor: ModuleSyncCursor): ModuleSyncCursor => ({
    ...cursor,
    versions: Object.fromEntries(
      Object.entries(cursor.versions).map(([dataset, version]) => [
        dataset,
        Math.min(version, lowest(dataset)),
      ]),
    ),
  });
  const own = restored.filter((cursor) => cursor.branchId === branchId);
  const live = (await cursorsIn(businessId, from)).filter(
    ({ module, branchId: of }) => of !== branchId || !own.some((cursor) => cursor.module === module),
  );
  await to.run('DELETE FROM sync_cursors WHERE business_id = ?', [businessId]);
  for (const cursor of own) await putCursor(lowered(cursor), to);
  for (const cursor of live) {
    const isUnheard = (dataset: string) => cursor.branchId === branchId || !Number.isFinite(lowest(dataset));
    const anew = Object.keys(cursor.versions).filter(isUnheard);
    await putCursor(
      anew.reduce((next, dataset) => begunAgain(next, dataset), lowered(cursor)),
      to,
    );
  }
}

/** How far the backup had heard of the cloud counts for whoever was signed in then, and for what it holds. */
async function settleCursors(index: BackupIndex, userId: string | undefined, sql: SqlExecutor) {
  const left = new Set(privateKinds().values());
  for (const cursor of await cursorsIn(index.businessId, sql)) {
    const own = [...left].reduce(withoutDataset, cursor);
    await putCursor(index.userId === userId ? own : begunAgain(own), sql);
  }
}

/**
 * Notes when the business was restored, also where the backup is older than the first pull: this device has
 * heard of the cloud since.
 */
async function noteRestored(
  businessId: string,
  { branchId: onlyBranch, heard }: Pick<Preparation, 'branchId' | 'heard'>,
  restoredAt: string,
  from: SqlExecutor,
  to: SqlExecutor,
) {
  const isOf =
    ({ module, branchId }: ModuleSyncCursor) =>
    (other: ModuleSyncCursor) =>
      other.module === module && other.branchId === branchId;
  const live = (await cursorsIn(businessId, from)).map((cursor) =>
    heardByBoth(cursor, heard.find(isOf(cursor))),
  );
  const inFile = await cursorsIn(businessId, to);
  const restored = inFile.map((cursor) => heardByBoth(cursor, live.find(isOf(cursor))));
  const added = live.filter((cursor) => !inFile.some(isOf(cursor)));
  for (const cursor of [...restored, ...added.map((cursor) => begunAgain(cursor))]) {
    if (!onlyBranch || cursor.branchId === onlyBranch)
      await putCursor({ ...cursor, restoredAt, hasKeptSent: true }, to);
  }
}

const epochsIn = (rows: ReadonlyArray<readonly [string, string]>, businessId: string) => {
  const prefix = branchResetEpochKey(businessId, '');
  return new Map(
    rows.flatMap(([key, epoch]) =>
      key.startsWith(prefix) ? [[key.slice(prefix.length), Number(epoch) || 0]] : [],
    ),
  );
};

async function emptyBranch(businessId: string, branchId: string, sql: SqlExecutor) {
  const kept = new Set(recordKinds().flatMap(({ name, options }) => (options.survivesReset ? name : [])));
  for (const { name } of copiedTables()) {
    // The changes since then, deletions of the whole business among them, come after the cursor of the
    // backup.
    if (kept.has(name) || name === 'sync_cursors') continue;
    await sql.run(`DELETE FROM ${name} WHERE business_id = ? AND branch_id = ?`, [businessId, branchId]);
  }
}

/** Whatever a file says, it brings records of its own business alone. */
async function removeForeign(businessId: string, isInCloud: boolean, sql: SqlExecutor) {
  for (const { name } of copiedTables())
    await sql.run(`DELETE FROM ${name} WHERE business_id <> ?`, [businessId]);
  // Only a cloud could tell which PIN it was: this device's own holds, and a new one has none yet.
  if (!isInCloud) await sql.run(`DELETE FROM ${branchPins.name}`);
}

async function fill(next: NextFile, index: BackupIndex, place: PiecePlace, onPiece: () => void) {
  for (const { name, copied } of copiedTables()) {
    for (const pieces of inSlices(index.tables[name] ?? [], PIECES_AT_ONCE)) {
      const lines: string[] = [];
      for (const piece of pieces) {
        lines.push(...(await withOwnAddresses(await readPiece(piece, place))));
        onPiece();
      }
      await next.database.transaction((sql) => copied.putBack(lines, sql));
    }
  }
}

const rowsOf = async (piece: BackupIndex['values'], place: PiecePlace) =>
  (await readPiece(piece, place)).map((line): [string, string] => JSON.parse(line));

export interface RestoreOptions {
  /** Only this branch, and what belongs to the whole business. */
  branchId?: string;
  /** Whether the owner's account has reached the cloud: one that was made offline has such ids as well. */
  isInCloud: boolean;
  userId?: string;
  /** The device becomes the till that it was; otherwise one of its own. */
  isSameTill: boolean;
  /** Copies what the device has now, once all else is ready. Called again when somebody sells meanwhile. */
  copyBefore(): Promise<unknown>;
  onProgress?(completed: number, total: number): void;
}

const TRIES = 8;
/** Whether somebody has sold meanwhile. The sync's own notes while it rests are no work of people. */
const isSoldMeanwhile = (live: SqlExecutor) =>
  live.first(
    "SELECT 1 FROM changed_pieces WHERE kind NOT IN ('waiting', 'sent_copies', 'sync_cursors', 'receipt_counters')",
  );

interface Preparation extends RestoreOptions {
  index: BackupIndex;
  values: ReadonlyArray<[key: string, value: string]>;
  till: ReadonlyArray<[key: string, value: string]>;
  keptTo: OwnRows['keptTo'];
  /**
   * How far this device had heard of the cloud when its own rows were kept. What a pull changes in them until the file is replaced comes
   * once more.
   */
  heard: ModuleSyncCursor[];
}

/** Branches that were reset after this device last heard of them, and before the backup was made. */
const outdatedOf = (here: ReadonlyMap<string, number>, there: ReadonlyMap<string, number>): string[] =>
  [...there].flatMap(([branchId, epoch]) => (epoch > (here.get(branchId) ?? 0) ? [branchId] : []));

interface OwnRows extends Unsent {
  /** By table: the first row that waited when the others were kept. What has gone up since is neither among those, nor does it wait. */
  keptTo: Map<string, number>;
}

/** Copies rows that the other file lacks, or has as they were earlier. The first of the parameters is the business. */
async function copyNewer(
  { name, copied }: { name: string; copied: CopiedRows },
  from: Pick<SqlExecutor, 'all'>,
  to: SqlExecutor,
  condition: string,
  params: readonly SqlValue[],
  first: number,
) {
  for (let place = first - 1; ; ) {
    const rows = await from.all<{ place: number; id: string; updated_at: string }>(
      `SELECT rowid AS place, id, updated_at FROM ${name} WHERE rowid > ? AND ${condition} ORDER BY rowid LIMIT ${ROWS_AT_ONCE}`,
      [place, ...params],
    );
    const there = await to.all<{ id: string; updated_at: string }>(
      `SELECT id, updated_at FROM ${name} WHERE business_id = ? AND id IN (${placeholders(rows.length)})`,
      [params[0] ?? '', ...rows.map(({ id }) => id)],
    );
    const known = new Map(there.map(({ id, updated_at }) => [id, updated_at]));
    const newer = rows.filter(({ id, updated_at }) => !known.has(id) || updated_at > (known.get(id) ?? ''));
    const lines = await from.all<{ line: string }>(
      `SELECT ${copied.line} AS line FROM ${name} WHERE rowid IN (${placeholders(newer.length)}) ORDER BY rowid`,
      newer.map((row) => row.place),
    );
    if (lines.length > 0) {
      await copied.putBack(
        lines.map(({ line }) => line),
        to,
      );
    }
    const last = rows.at(-1);
    if (!last || rows.length < ROWS_AT_ONCE) return;
    place = last.place;
  }
}

/**
 * Keeps what was sold, paid and moved, beside what the backup brings. The cloud has that as well; but it may have been put back from
 * an older copy meanwhile, and then lacks what no other device has heard of. What still waits comes along later, and is counted then.
 */
async function keepOwn(
  { businessId, outdated, keptTo }: OwnRows,
  from: Pick<SqlExecutor, 'all'>,
  to: SqlExecutor,
) {
  const left = privateKinds();
  const kinds = recordKinds().filter(
    ({ name, options: { cloud, isWritten } }) =>
      cloud && !cloud.isReadOnly && isWritten === 'once' && !left.has(name),
  );
  const kept = new Set(kinds.map(({ name }) => name));
  for (const table of copiedTables().filter(({ name }) => kept.has(name))) {
    const { name } = table;
    const waits = `SELECT id FROM waiting WHERE queue = '${name}' AND business_id = ?`;
    const [first] = await from.all<{ place: number | null }>(
      `SELECT coalesce((SELECT min(rowid) FROM ${name} WHERE business_id = ? AND id IN (${waits})),
         (SELECT max(rowid) + 1 FROM ${name})) AS place`,
      [businessId, businessId],
    );
    const condition = `business_id = ? AND branch_id NOT IN (${placeholders(outdated.length)}) AND id NOT IN (${waits})`;
    const params = [businessId, ...outdated, businessId];
    await copyNewer(table, from, to, condition, params, keptTo.get(name) ?? 0);
    keptTo.set(name, first?.place ?? 0);
  }
}

/** Does everything for which no till has to wait. */
async function prepareNext(next: NextFile, preparation: Preparation) {
  const { index, isInCloud, userId, values, keptTo, heard } = preparation;
  const merged = recordKinds().filter(
    ({ options: { cloud } }) => cloud && !cloud.isReadOnly && !cloud.upload,
  );
  await next.database.transaction(async (sql) => {
    await removeForeign(index.businessId, isInCloud, sql);
    if (!isInCloud) return;
    await takeWaitingForSent(
      merged.map(({ name }) => name),
      index.writer ?? '',
      sql,
    );
    await settleCursors(index, userId, sql);
    const { businessId } = index;
    const live = { all: readRows } as Pick<SqlExecutor, 'all'>;
    heard.push(...(await cursorsIn(businessId, live)));
    const here = epochsIn((await copyValues(businessId)).values, businessId);
    const outdated = outdatedOf(here, epochsIn(values, businessId));
    await keepOwn({ businessId, outdated, keptTo }, live, sql);
  });
}

/** Answers what becomes of the settings; nothing when somebody has sold since the device was copied. */
async function bringAlong(
  { index, values, till, keptTo, heard, isInCloud, isSameTill, branchId: onlyBranch }: Preparation,
  restoredAt: string,
  live: SqlExecutor,
  sql: SqlExecutor,
): Promise<KeyValueChanges | undefined> {
  if (await isSoldMeanwhile(live)) return undefined;
  const { businessId } = index;
  const here = epochsIn((await copyValues(businessId)).values, businessId);
  const there = epochsIn(values, businessId);
  // These branches were reset since the backup was made: what they had then is not to come back.
  const emptied = outdatedOf(there, here);
  for (const branchId of emptied) await emptyBranch(businessId, branchId, sql);
  if (onlyBranch) await keepOtherBranches(businessId, onlyBranch, live, sql);
  const outdated = outdatedOf(here, there).filter((branchId) => !onlyBranch || branchId === onlyBranch);
  // What came after the reset has just gone from the file with the rest.
  const from = new Map(emptied.length > 0 ? [] : keptTo);
  if (isInCloud) await keepOwn({ businessId, outdated, keptTo: from }, live, sql);
  await carryOver({ businessId, outdated }, isInCloud, live, sql);
  if (isInCloud) await noteRestored(businessId, { branchId: onlyBranch, heard }, restoredAt, live, sql);
  const changes = await valuesAfterRestore({
    businessId,
    branchId: onlyBranch,
    branchIds: index.branchIds,
    values: values.filter(([key]) => !key.startsWith(EPOCH_PREFIX)),
    till: isSameTill ? till : undefined,
  });
  const epochs = outdated.map(
    (branchId) => [branchResetEpochKey(businessId, branchId), String(there.get(branchId))] as const,
  );
  return { ...changes, set: [...changes.set, ...epochs] };
}

/** A pull under way would write into the new file how far it got with the old one. */
async function whileNothingIsPulled(businessId: string, next: NextFile, work: () => Promise<void>) {
  const inFile = await next.database.all<{ branch_id: string }>(
    'SELECT DISTINCT branch_id FROM sync_cursors',
  );
  const branches = [...(await pulledBranches(businessId)), ...inFile.map(({ branch_id }) => branch_id)];
  await [...new Set(branches)]
    .sort()
    .reduce((inner, branchId) => () => whileNobodyPulls({ businessId, branchId }, inner), work)();
}

/**
 * Puts a business back as it was when the backup was made. Everything is written into a file of its own, beside the one
 * that the tills go on with: until the last step the device is as before, and after it as restored, whenever it dies.
 */
export async function restoreBusiness(
  index: BackupIndex,
  place: PiecePlace,
  options: RestoreOptions,
): Promise<void> {
  const total = 2 * piecesOf(index).length;
  let done = 0;
  const onPiece = () => {
    done += 1;
    options.onProgress?.(done, total);
  };
  // Whatever is damaged is found before anything is written.
  for (const piece of piecesOf(index)) {
    await readPiece(piece, place);
    onPiece();
  }
  const values = await rowsOf(index.values, place);
  const preparation: Preparation = {
    ...options,
    index,
    values,
    till: await rowsOf(index.till, place),
    keptTo: new Map(),
    heard: [],
  };
  const next = await openNextFile();
  let restored: KeyValueChanges = {};
  try {
    await fill(next, index, place, onPiece);
    await prepareNext(next, preparation);
    await whileNothingIsPulled(index.businessId, next, async () => {
      for (let tries = 0; tries < TRIES; tries += 1) {
        await options.copyBefore();
        const restoredAt = await nextChangeTime();
        const isDone = await replaceFile(next, async (live, sql) => {
          const changes = await bringAlong(preparation, restoredAt, live, sql);
          restored = changes ?? {};
          return changes;
        });
        if (isDone) return;
      }
      throw new Error('RESTORE_TILLS_BUSY');
    });
  } catch (error) {
    await discardFile(next).catch(() => undefined);
    throw error;
  }
  forgetMemoryCopies();
  announceValues(restored);
  cacheAsideService.publish([...new Set(recordKinds().flatMap(({ options: { domains } }) => domains))]);
}
