import { keyValueStore } from '@/platform/keyValueStore';
import { type BranchOwned, notOfBranch } from './branchOwned';
import { nextChangeTime } from './changeClock';
import { createJsonStore } from './jsonStore';
import { describeFailure, isConnectionLost } from './uploadFailures';

export interface OutboxEntry extends BranchOwned {
  /** Names the record: a newer change takes the place of the one that still waits. */
  id: string;
  queuedAt: string;
  /** Failed uploads since it was queued. */
  attempts: number;
  lastError?: string;
  /** The entry rests until then. */
  nextAttemptAt?: string;
}

/** What the queue itself writes on an entry. */
type Bookkeeping = 'queuedAt' | 'attempts' | 'lastError' | 'nextAttemptAt';
export type QueuedChange<E extends OutboxEntry> = E extends unknown ? Omit<E, Bookkeeping> : never;

export interface OutboxOptions<E extends OutboxEntry> {
  key: string;
  /** False while nobody is signed in to the cloud: the entries wait until the next flush is asked for. */
  isReady(): Promise<boolean>;
  /** Brings first to the cloud what these uploads refer to. */
  prepare?(): Promise<void>;
  /** Sends entries of one group; rejects when any of them did not get through. */
  upload(batch: readonly E[]): Promise<void>;
  /** Only entries of one group go up together. */
  groupOf(entry: E): string;
  /** Which of two entries goes first; equal ones keep the order in which they were queued. */
  compare?(a: E, b: E): number;
  /** The marks of an entry that cannot get through as it is; null for a failure that may pass by itself. */
  blockingMarks?(error: unknown, entry: E): Partial<E> | null;
  isBlocked?(entry: E): boolean;
  /** Told when a failure says nothing about itself. */
  failureText: string;
  batchSize?: number;
  batchesPerFlush?: number;
  flushDelayMs?: number;
}

export interface OutboxHealth {
  /** Everything that waits, blocked entries included. */
  pendingCount: number;
  blockedCount: number;
  oldestPendingAt?: string;
  lastError?: string;
}

export interface Outbox<E extends OutboxEntry> {
  /** Resolves when the changes are stored; a flush follows by itself. */
  enqueue(changes: readonly QueuedChange<E>[]): Promise<void>;
  /** Uploads what is due, or joins the flush that is under way. Refused uploads stay with their entries. */
  flush(): Promise<void>;
  /** In the order in which they were queued. A pull leaves the records alone that are among them. */
  entries(): Promise<readonly E[]>;
  /** Changes what waits, past the uploads: to drop entries, say, or to let blocked ones try again. */
  revise(change: (entries: readonly E[]) => readonly E[], flushDelayMs?: number): Promise<void>;
  health(): Promise<OutboxHealth>;
  subscribe(listener: () => void): () => void;
}

const AGAIN_DELAY_MS = 5000;
const LONGEST_REST_MS = 60_000;

const restAfter = (attempts: number) => Math.min(LONGEST_REST_MS, 1000 * 2 ** attempts);
const newestTime = (entries: readonly OutboxEntry[]) =>
  entries.reduce((newest, entry) => Math.max(newest, Date.parse(entry.queuedAt) || 0), 0);

/** A queue of local changes on their way to the cloud. It survives restarts and loses none of them. */
export function createOutbox<E extends OutboxEntry>(options: OutboxOptions<E>): Outbox<E> {
  const { batchSize = 25, batchesPerFlush = 40, flushDelayMs = 250 } = options;
  const isBlocked = options.isBlocked ?? (() => false);
  const queue = createJsonStore<readonly E[]>({
    key: options.key,
    defaults: () => [],
    normalize: (stored) => (Array.isArray(stored) ? stored : []),
    withoutBranch: (entries, branch) => entries.filter(notOfBranch(branch)),
  });
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: Promise<void> | undefined;

  /** The latest request wins, so that a burst of changes ends in one flush. */
  function schedule(delayMs: number) {
    clearTimeout(timer);
    timer = setTimeout(() => {
      flush().catch(() => undefined);
    }, delayMs);
  }

  function nextBatch(entries: readonly E[]): E[] {
    const now = Date.now();
    const due = entries.filter(
      (entry) => !isBlocked(entry) && !(Date.parse(entry.nextAttemptAt ?? '') > now),
    );
    if (options.compare) due.sort(options.compare);
    const [first] = due;
    if (!first) return [];
    const group = options.groupOf(first);
    return due.filter((entry) => options.groupOf(entry) === group).slice(0, batchSize);
  }

  /** Applies to the entries as they were sent; a change that was queued meanwhile stays as it is. */
  function settle(sent: readonly E[], outcome: (entry: E) => E | null): Promise<unknown> {
    const sentAt = new Map(sent.map((entry) => [entry.id, entry.queuedAt]));
    return queue.update((entries) =>
      entries.flatMap((entry) => {
        if (sentAt.get(entry.id) !== entry.queuedAt) return [entry];
        return outcome(entry) ?? [];
      }),
    );
  }

  function failed(entry: E, error: unknown): E {
    const attempts = entry.attempts + 1;
    const marked: E = {
      ...entry,
      attempts,
      lastError: describeFailure(error, options.failureText),
      nextAttemptAt: new Date(Date.now() + restAfter(attempts)).toISOString(),
      ...options.blockingMarks?.(error, entry),
    };
    if (isBlocked(marked)) delete marked.nextAttemptAt;
    return marked;
  }

  /** Answers false when the cloud cannot be reached, and so nothing else needs to be tried now. */
  async function process(batch: readonly E[]): Promise<boolean> {
    try {
      await options.upload(batch);
    } catch (error) {
      const isOffline = isConnectionLost(error);
      if (batch.length === 1 || isOffline) {
        await settle(batch, (entry) => failed(entry, error));
        return !isOffline;
      }
      // One bad entry must not hold up the others: each goes by itself.
      for (const entry of batch) if (!(await process([entry]))) return false;
      return true;
    }
    await settle(batch, () => null);
    return true;
  }

  async function run() {
    if (!(await options.isReady())) return;
    await options.prepare?.();
    for (let sent = 0; sent < batchesPerFlush; sent += 1) {
      const batch = nextBatch(await queue.load());
      if (batch.length === 0 || !(await process(batch))) break;
    }
    if ((await queue.load()).some((entry) => !isBlocked(entry))) schedule(AGAIN_DELAY_MS);
  }

  function flush(): Promise<void> {
    // Another tab may be uploading the same queue: what is left after that is this one's.
    running ??= keyValueStore.withLock(`${options.key}:flush`, run).finally(() => {
      running = undefined;
    });
    return running;
  }

  return {
    async enqueue(changes) {
      if (changes.length === 0) return;
      await queue.update(async (entries) => {
        // The time also tells a change from the one before it, whose upload may be under way.
        const queuedAt = await nextChangeTime(newestTime(entries));
        const added = new Map(
          changes.map((change) => [change.id, { ...change, queuedAt, attempts: 0 } as unknown as E]),
        );
        return [...entries.filter((entry) => !added.has(entry.id)), ...added.values()];
      });
      schedule(flushDelayMs);
    },
    flush,
    entries: () => queue.load(),
    async revise(change, delayMs) {
      await queue.update(change);
      if (delayMs !== undefined) schedule(delayMs);
    },
    async health() {
      const entries = await queue.load();
      const times = entries.map((entry) => entry.queuedAt).sort();
      return {
        pendingCount: entries.length,
        blockedCount: entries.filter(isBlocked).length,
        oldestPendingAt: times[0],
        lastError: entries.find((entry) => entry.lastError)?.lastError,
      };
    },
    subscribe: (listener) => queue.subscribe(() => listener()),
  };
}
