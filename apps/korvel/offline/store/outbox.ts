import { type BranchOwned, notOfBranch } from './branchOwned';
import { nextChangeTime } from './changeClock';
import { createJsonStore } from './jsonStore';
import { createUploader, type UploadOptions, type WaitingUpload } from './uploader';

export interface OutboxEntry extends BranchOwned, WaitingUpload {
  /** Names the record: a newer change takes the place of the one that still waits. */
  id: string;
  queuedAt: string;
}

/** What the queue itself writes on an entry. */
type Bookkeeping = 'queuedAt' | 'attempts' | 'lastError' | 'nextAttemptAt';
export type QueuedChange<E extends OutboxEntry> = E extends unknown ? Omit<E, Bookkeeping> : never;

export interface OutboxOptions<E extends OutboxEntry> extends UploadOptions<E> {
  key: string;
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

const newestTime = (entries: readonly OutboxEntry[]) =>
  entries.reduce((newest, entry) => Math.max(newest, Date.parse(entry.queuedAt) || 0), 0);

/** A queue of local changes on their way to the cloud. It survives restarts and loses none of them. */
export function createOutbox<E extends OutboxEntry>(options: OutboxOptions<E>): Outbox<E> {
  const { key, flushDelayMs = 250, isBlocked = () => false } = options;
  const queue = createJsonStore<readonly E[]>({
    key,
    defaults: () => [],
    normalize: (stored) => (Array.isArray(stored) ? stored : []),
    withoutBranch: (entries, branch) => entries.filter(notOfBranch(branch)),
  });
  const load = () => queue.update((entries) => entries);
  const upload = createUploader<E>({ name: key, load, update: queue.update }, options);
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** The latest request wins, so that a burst of changes ends in one flush. */
  function schedule(delayMs: number) {
    clearTimeout(timer);
    timer = setTimeout(() => {
      flush().catch(() => undefined);
    }, delayMs);
  }

  async function flush(): Promise<void> {
    await upload();
    const waits = (await queue.load()).some((entry) => !isBlocked(entry));
    if (waits && (await options.isReady())) schedule(AGAIN_DELAY_MS);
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
