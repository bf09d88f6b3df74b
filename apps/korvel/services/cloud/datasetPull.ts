import { lastArrival } from '@/apps/korvel/offline/sync/arrivals';
import type { BegunSnapshot } from '@/apps/korvel/offline/sync/syncCursors';
import { createTaskQueue } from '@/platform/values/taskQueue';
import { type DatasetHead, readChangesPage, readSnapshotPage, type SnapshotPage } from './pullCloud';
import {
  type ModuleSyncAdapter,
  type ModuleSyncBatch,
  type ModuleSyncChange,
  type ModuleSyncScope,
  OUTDATED,
} from './pullTypes';
import { recordModuleSyncTelemetry } from './syncTelemetry';

/** So often in a row a page is read anew, because the device's own changes were faster. */
const MOST_OVERTAKEN = 4;
/** So many pages of a dataset's history come in a row before the cloud is asked again for what is new. */
const HISTORY_PAGES = 2;

const FIRST_PAGE = 100;
/** So many pages are kept in memory until they are stored. */
const MOST_WAITING = 4;
/** So long one store of several pages should take at most: whoever sells meanwhile waits for it. */
const LONGEST_STORE_MS = 1000;
/** Datasets that come at the same time share the file: while one is stored, the pages of the other gather. */
const inTurn = createTaskQueue();

/** A commit of its own for each page takes a third of the time: a device that is closed meanwhile reads a few of them again. */
const SAVED_EVERY_MS = 2000;

/** Who takes in which table of a dataset. */
export type Owners = ReadonlyMap<string, ModuleSyncAdapter>;

export const distinct = (owners: Owners) => [...new Set(owners.values())];

export interface DatasetRun {
  scope: ModuleSyncScope;
  owners: Owners;
  head: DatasetHead;
  allowSnapshot: boolean;
  storedVersion: number;
  begun?: BegunSnapshot;
  /** Has the tables of an owner reloaded by it. */
  bootstrap(adapter: ModuleSyncAdapter): Promise<unknown>;
  /** Keeps the version up to which everything is applied, and where the rest of a snapshot begins; null: it is complete. */
  save(version: number, begun?: BegunSnapshot | null): Promise<void>;
}

/**
 * Hands pulled changes to the owners of their tables, without the records that still wait for upload here. Answers false
 * when one of them needs newer ones.
 */
async function apply(
  { scope, owners, head }: DatasetRun,
  changes: ModuleSyncChange[],
  refusal: string,
  about: Pick<ModuleSyncBatch, 'askedAfter' | 'isOfSnapshot'>,
): Promise<boolean> {
  const unhandled = new Set(changes.map(({ table }) => table).filter((table) => !owners.has(table)));
  if (unhandled.size > 0) throw new Error(`${refusal}:${head.dataset}:${[...unhandled].join()}`);
  for (const adapter of distinct(owners)) {
    const own = changes.filter(({ table }) => owners.get(table) === adapter);
    // A page without any change may stand for one that this user is not told of: everybody looks.
    if (own.length === 0 && changes.length > 0) continue;
    const unsent = own.length > 0 ? await adapter.unsentIds?.(scope) : undefined;
    const settled = unsent?.size
      ? own.filter((change) => !unsent.has(change.entityId) && !unsent.has(change.localId ?? ''))
      : own;
    if ((await adapter.applyChanges({ ...scope, changes: settled, ...about })) === OUTDATED) return false;
  }
  return true;
}

interface ReadPage {
  page: SnapshotPage | null;
  askedAfter?: number;
}

/** Reads the pages of a snapshot, a few ahead of whoever stores them, until so many of its history are here. */
function readAhead({ scope, head }: DatasetRun, from: string, historyPages: number, isChecked: boolean) {
  const arrived: ReadPage[] = [];
  let next: string | null = from;
  let historyLeft = historyPages;
  let coming = Promise.resolve();
  let isEnded = false;
  let askedAfter: number | undefined;

  /** The database is busy with the pages before: an older answer makes a page be read anew once too often, never too seldom. */
  async function lookForArrivals() {
    askedAfter = await lastArrival();
  }

  async function readNext(cursor: string) {
    if (isChecked) {
      const looking = lookForArrivals();
      if (askedAfter === undefined) await looking;
      else looking.catch(() => undefined);
    }
    const place = askedAfter;
    // The very first products are on the shelf while the others are on their way.
    const size = cursor === '' ? FIRST_PAGE : undefined;
    const page = await readSnapshotPage(scope, head.dataset, cursor, size).catch(() => null);
    arrived.push({ page, askedAfter: place });
    if (page?.canWait) historyLeft -= 1;
    const goesOn = page?.hasMore && historyLeft > 0 && page.nextCursor !== cursor;
    next = (goesOn && page.nextCursor) || null;
    goOn();
  }

  function goOn() {
    if (isEnded || next === null || arrived.length >= MOST_WAITING) return;
    const cursor = next;
    next = null;
    coming = readNext(cursor);
    // The failure is told later, to whoever waits for this page.
    coming.catch(() => undefined);
  }
  goOn();

  return {
    /** Waits until there is a page to take. */
    async wait() {
      if (arrived.length === 0) await coming;
    },
    /** Takes the pages that have arrived by now, so many at most. History comes alone. */
    take(most: number): ReadPage[] {
      const others = arrived.findIndex(({ page }) => !page || page.canWait);
      const taken = arrived.splice(0, Math.max(1, Math.min(most, others < 0 ? most : others)));
      goOn();
      return taken;
    },
    /** Leaves the line to whoever asks next. */
    async end() {
      isEnded = true;
      await coming.catch(() => undefined);
    },
  };
}

/**
 * Goes on with a snapshot until so many pages of its history are here. Answers the version from which its changes are still
 * to come, or undefined when the cloud has none to give.
 */
async function loadSnapshot(
  run: DatasetRun,
  { version, next }: BegunSnapshot,
  historyPages = 1,
): Promise<number | undefined> {
  const { dataset } = run.head;
  let pagesLeft = historyPages;
  let overtaken = 0;
  let savedAt = 0;
  /**
   * Each commit writes pages all over the indexes: all that has arrived is stored at once, as long as a till
   * can wait for it.
   */
  let atOnce = 1;
  let reader = readAhead(run, next, pagesLeft, true);
  for (let cursor = next; ; ) {
    await reader.wait();
    const { pages, isStored, tookMs } = await inTurn(async () => {
      const taken = reader.take(atOnce);
      const changes = taken
        .flatMap(({ page }) => page?.changes ?? [])
        .filter(({ table }) => !run.owners.get(table)?.bootstrapsFirst);
      const startedAt = Date.now();
      const isUpToDate =
        changes.length === 0 ||
        (await apply(run, changes, 'module_sync_unhandled_snapshot_table', {
          askedAfter: taken[0]?.askedAfter,
          isOfSnapshot: true,
        }));
      return { pages: taken, isStored: isUpToDate, tookMs: Date.now() - startedAt };
    });
    const last = pages.at(-1)?.page;
    if (!last) return undefined;
    if (!isStored) {
      overtaken += 1;
      atOnce = 1;
      await reader.end();
      reader = readAhead(run, cursor, pagesLeft, overtaken < MOST_OVERTAKEN);
      continue;
    }
    overtaken = 0;
    atOnce = Math.ceil((LONGEST_STORE_MS * pages.length) / (tookMs + 1));
    if (!last.hasMore) {
      await run.save(version, null);
      return version;
    }
    const before = pages.at(-2)?.page?.nextCursor ?? cursor;
    const following = last.nextCursor ?? before;
    if (following === '' || following === before) {
      throw new Error(`module_sync_snapshot_cursor_stalled:${dataset}`);
    }
    cursor = following;
    if (last.canWait || Date.now() - savedAt > SAVED_EVERY_MS) {
      await run.save(last.canWait ? version : 0, { version, next: cursor });
      savedAt = Date.now();
    }
    if (last.canWait) pagesLeft -= 1;
    if (pagesLeft === 0) return version;
  }
}

/** Answers the version from which changes are still to come. */
async function reload(run: DatasetRun): Promise<number> {
  const { scope, owners, head, bootstrap, save } = run;
  const adapters = distinct(owners);
  for (const adapter of adapters) if (adapter.bootstrapsFirst) await bootstrap(adapter);
  const others = adapters.filter((adapter) => !adapter.bootstrapsFirst);
  if (others.length > 0) {
    const begun = run.storedVersion === 0 ? run.begun : undefined;
    const version = await loadSnapshot(run, begun ?? { version: head.version, next: '' });
    if (version !== undefined) return version;
    void recordModuleSyncTelemetry({
      kind: 'legacy_fallback',
      module: scope.module,
      businessId: scope.businessId,
      branchId: scope.branchId,
      dataset: head.dataset,
      durationMs: 0,
      pages: 1,
    });
    for (const adapter of others) await bootstrap(adapter);
  }
  await save(head.version, null);
  return head.version;
}

/** Brings one dataset up to its head. Answers how many changes were applied. */
export async function pullDataset(run: DatasetRun): Promise<number> {
  const { scope, owners, head, save } = run;
  const canReload = run.allowSnapshot && distinct(owners).every(({ bootstrap }) => bootstrap);
  let version = run.storedVersion;
  let applied = 0;
  if (version === head.version) return 0;
  if (version === 0 || (head.retainedFrom > 0 && version < head.retainedFrom)) {
    if (!canReload) return 0;
    version = await reload(run);
    applied = 1;
  }
  let overtaken = 0;
  while (version < head.version) {
    // A device that uploads without a pause is not waited for.
    const askedAfter = overtaken < MOST_OVERTAKEN ? await lastArrival() : undefined;
    const page = await readChangesPage(scope, head.dataset, version);
    if (page.requiresSnapshot) {
      if (!canReload) return applied;
      await reload(run);
      return applied + 1;
    }
    if (!(await apply(run, page.changes, 'module_sync_unhandled_table', { askedAfter }))) {
      overtaken += 1;
      continue;
    }
    overtaken = 0;
    const reached = Math.max(version, page.nextCursor);
    const goesOn = page.hasMore && page.changes.length > 0;
    if (goesOn && reached === version) throw new Error(`module_sync_cursor_stalled:${head.dataset}`);
    applied += page.changes.length;
    version = reached;
    await save(version);
    if (!goesOn) break;
  }
  return applied;
}

/** More of what a device that has just joined can work without. */
export async function pullHistory(run: DatasetRun): Promise<number> {
  const { begun, storedVersion, save, head } = run;
  if (!begun || storedVersion === 0) return 0;
  const kept: DatasetRun = { ...run, save: (_, place) => save(storedVersion, place) };
  const version = await loadSnapshot(kept, begun, HISTORY_PAGES);
  if (version === undefined) throw new Error(`module_sync_history_missing:${head.dataset}`);
  return 1;
}
