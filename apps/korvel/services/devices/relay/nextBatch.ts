/*
 * Cuts the stored news of this device into batches for one other device of the branch. nextBatch
 * reads the rows past the position that one lane has reached, fetches their records, leaves out
 * what is too old, what partFor gives that seat no part of and what the Known set holds, and
 * answers with the rest and the new position. The Known set lasts for one conversation and is
 * filled from both sides: by nextBatch with what it hands out, by rememberNews with what came in.
 */
import { isForGood, type RelayedKind, relayedKinds, TOLD_FOR_MS } from '@/apps/korvel/offline/relay/openNews';
import { partFor } from '@/apps/korvel/offline/relay/seatShares';
import type { News } from '@/apps/korvel/offline/relay/takeNews';
import type { BusinessRecord, Item } from '@/apps/korvel/offline/store/businessRecord';
import { newsAfter, type UpTo } from '@/apps/korvel/offline/store/relayNews';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

const BATCH_CHARACTERS = 60_000;
const ROWS_OF_A_BATCH = 400;
const MOST_KNOWN = 30_000;

const isOfOrders = ({ options: { relayed } }: RelayedKind) =>
  relayed === 'orders' || relayed === 'inventoryMovements';

type Lists = Record<string, readonly Item[] | undefined>;
const listsOf = ({ options }: RelayedKind) => Object.keys(options.grows ?? {});

/** The news that the other device has: whatever it has told of, or was told in this conversation. */
export type Known = Set<string>;

/**
 * Where updatedAt is part of the name, a later change has a new name and goes out again.
 */
const nameOf = (kind: RelayedKind, { id, updatedAt }: BusinessRecord) =>
  kind.options.isWritten === 'once' && !kind.options.cloud?.resolve
    ? `${kind.name} ${id}`
    : `${kind.name} ${id} ${updatedAt}`;

/** Leaves only the items that the other lacks. Nothing may have been added yet to a record that is new to it. */
function withoutKnown(kind: RelayedKind, record: BusinessRecord, known: Known): BusinessRecord | undefined {
  const lists = listsOf(kind);
  if (lists.length === 0) return known.has(nameOf(kind, record)) ? undefined : record;
  const fresh = lists.map((list) => {
    const items = (record as unknown as Lists)[list] ?? [];
    // Items are known by record and item together: if the other has lines a and b of an order that
    // now has a, b and c, the order goes out with c alone.
    return [list, items.filter(({ id }) => !known.has(`${record.id} ${id}`))] as const;
  });
  return !known.has(record.id) || fresh.some(([, items]) => items.length > 0)
    ? { ...record, ...Object.fromEntries(fresh) }
    : undefined;
}

function remember(kind: RelayedKind, record: BusinessRecord, known: Known): void {
  // The list only saves repeats, and a phone's memory is worth more than those.
  if (known.size > MOST_KNOWN) known.clear();
  const lists = listsOf(kind);
  known.add(lists.length === 0 ? nameOf(kind, record) : record.id);
  for (const list of lists) {
    for (const { id } of (record as unknown as Lists)[list] ?? []) known.add(`${record.id} ${id}`);
  }
}

export function rememberNews({ records }: News, known: Known): void {
  for (const kind of relayedKinds()) {
    for (const record of records[kind.name] ?? []) remember(kind, record, known);
  }
}

const isOver = ({ options }: RelayedKind, record: BusinessRecord, now: number) =>
  Date.parse(record.updatedAt) < now - TOLD_FOR_MS && !options.columns?.is_open?.(record);

export interface Batch {
  news: News;
  upTo: UpTo;
  isEmpty: boolean;
}

/** The next that another device is to hear, or when there will be something; undefined when it has everything. */
export async function nextBatch(
  branch: BranchScope,
  { seat, known, upTo }: { seat: string; known: Known; upTo: UpTo },
  lane: 0 | 1,
  now: number,
): Promise<Batch | { dueAt: number } | undefined> {
  const kinds = relayedKinds().filter((kind) => isOfOrders(kind) === (lane === 0));
  const names = kinds.map(({ name }) => name);
  const rows = await newsAfter(branch, upTo[lane], names, ROWS_OF_A_BATCH);
  if (rows.length === 0) return undefined;
  // The earliest due time decides for all rows read: one that is due is enough to begin.
  const dueAt = Math.min(...rows.map(({ due }) => due));
  if (dueAt > now) return { dueAt };
  const found = new Map<string, BusinessRecord>();
  for (const kind of kinds) {
    const ids = rows.filter((row) => row.kind === kind.name && !row.removed_at).map(({ id }) => id);
    for (const record of await kind.getMany(branch, ids)) found.set(`${kind.name} ${record.id}`, record);
  }
  const records: Record<string, BusinessRecord[]> = {};
  const removed: Record<string, Array<{ id: string; at: string }>> = {};
  let size = 0;
  let last = upTo[lane];
  for (const { number, kind: name, id, removed_at: at } of rows) {
    // Checked before a row is taken, so a batch may pass the limit by one record: at 59,900 a
    // record of 5,000 still goes in, and the next row waits.
    if (size > BATCH_CHARACTERS) break;
    // Moves on for skipped rows too, or they would be read again each time.
    last = number;
    if (at) {
      removed[name] = [...(removed[name] ?? []), { id, at }];
      // A flat charge, which also keeps a batch of nothing but removals from counting as empty.
      size += 100;
      continue;
    }
    const kind = kinds.find((each) => each.name === name);
    const record = found.get(`${name} ${id}`);
    if (!kind || !record || (!isForGood(kind) && isOver(kind, record, now))) continue;
    const part = partFor(seat, kind, record);
    const fresh = part && withoutKnown(kind, part, known);
    if (!fresh) continue;
    // Remembered at once, so that a second row for the same record in this batch adds nothing.
    remember(kind, fresh, known);
    records[name] = [...(records[name] ?? []), fresh];
    size += JSON.stringify(fresh).length;
  }
  return {
    news: { records, removed },
    upTo: lane === 0 ? [last, upTo[1]] : [upTo[0], last],
    isEmpty: size === 0,
  };
}
