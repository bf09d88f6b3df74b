import { inventoryRowStore } from '@/apps/korvel/offline/inventory/inventoryRowStore';
import { type BranchScope, registerStore } from '@/apps/korvel/offline/store/storeRegistry';
import { keyValueStore } from '@/platform/storage/keyValueStore';

/** A dataset that comes to this device for the first time, the newest records first. */
export interface BegunSnapshot {
  /** That of the dataset when it began: what has changed since comes after it. */
  version: number;
  /** Where the next page begins, as the cloud calls it. */
  next: string;
}

/** How far this device has applied the cloud's changes of a branch. */
export interface ModuleSyncCursor {
  module: string;
  businessId: string;
  branchId: string;
  /** The last applied version of each dataset; one that is missing starts from a snapshot. */
  versions: Record<string, number>;
  /** Those of which something is still to come. With a version as well, it is history that can wait. */
  begun?: Record<string, BegunSnapshot>;
  updatedAt: string;
}

const PREFIX = 'korvel.business-module-sync.cursor.v1:';

const branchEnd = ({ businessId, branchId }: BranchScope) =>
  `:${encodeURIComponent(businessId)}:${encodeURIComponent(branchId)}`;

function parse(text: string | null): Partial<ModuleSyncCursor> | null {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

export async function loadModuleSyncCursor(
  module: string,
  businessId: string,
  branchId: string,
): Promise<ModuleSyncCursor> {
  const stored = parse(
    await inventoryRowStore.getItem(PREFIX + module + branchEnd({ businessId, branchId })),
  );
  const isOfScope =
    stored?.module === module && stored.businessId === businessId && stored.branchId === branchId;
  if (isOfScope && stored.versions) return stored as ModuleSyncCursor;
  return { module, businessId, branchId, versions: {}, updatedAt: new Date(0).toISOString() };
}

/**
 * A pull stores records and then how far it got, a reset empties both: in each other's midst they would leave a cursor
 * that vouches for records nobody has. Other tabs wait too, and then find little left to pull.
 */
export const whileNobodyPulls = <T>(branch: BranchScope, work: () => Promise<T>): Promise<T> =>
  keyValueStore.withLock(`korvel.pull${branchEnd(branch)}`, work);

export async function saveModuleSyncCursor(cursor: ModuleSyncCursor): Promise<void> {
  const saved = { ...cursor, updatedAt: new Date().toISOString() };
  await inventoryRowStore.setItem(PREFIX + cursor.module + branchEnd(cursor), JSON.stringify(saved));
}

/** In every branch of the business: its records are about to go from this device. */
export async function forgetDataset(businessId: string, dataset: string): Promise<void> {
  for (const { value } of await inventoryRowStore.listByPrefix(PREFIX, { limit: 2000 })) {
    const cursor = parse(value) as ModuleSyncCursor | null;
    if (cursor?.businessId !== businessId) continue;
    const { [dataset]: version, ...versions } = cursor.versions;
    const { [dataset]: place, ...begun } = cursor.begun ?? {};
    if (version || place) await saveModuleSyncCursor({ ...cursor, versions, begun });
  }
}

async function isSaid(branch: BranchScope, of: (cursor: Partial<ModuleSyncCursor>) => unknown) {
  const rows = await inventoryRowStore.listByPrefix(PREFIX, { limit: 2000 });
  return rows.some(({ key, value }) => key.endsWith(branchEnd(branch)) && of(parse(value) ?? {}));
}

/** Until then, that something is missing here does not mean that there is none. */
export const wasPulled = (dataset: string, branch: BranchScope): Promise<boolean> =>
  isSaid(branch, ({ versions }) => versions?.[dataset]);

/** On a new device: sums over weeks that are past lack something until then. */
export const isHistoryComing = (dataset: string, branch: BranchScope): Promise<boolean> =>
  isSaid(branch, ({ begun }) => begun?.[dataset]);

/**
 * All records of the branch come anew. What belongs to the whole business has stayed here, and a snapshot says nothing of what
 * was deleted meanwhile: the changes since this device last looked come after it.
 */
async function beginAgain(cursor: Partial<ModuleSyncCursor> | null): Promise<void> {
  if (!cursor?.versions) return;
  const { versions, begun = {} } = cursor;
  const seen = {
    ...Object.fromEntries(Object.entries(begun).map(([name, { version }]) => [name, version])),
    ...versions,
  };
  const anew = Object.entries(seen).map(([name, version]) => [name, { version, next: '' }]);
  await saveModuleSyncCursor({
    ...(cursor as ModuleSyncCursor),
    versions: {},
    begun: Object.fromEntries(anew),
  });
}

registerStore({
  name: 'sync-cursors',
  // Never copied out: a cursor fits only the records beside which it was stored, and would skip what others lack.
  async empty(branch) {
    if (!branch) return inventoryRowStore.removeByPrefixes([PREFIX]);
    const rows = await inventoryRowStore.listByPrefix(PREFIX, { limit: 2000 });
    for (const { key, value } of rows) if (key.endsWith(branchEnd(branch))) await beginAgain(parse(value));
  },
});
