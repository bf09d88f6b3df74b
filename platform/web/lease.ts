import { openBroadcastChannel } from '@/platform/storage/broadcast';
import { createTaskQueue } from '@/platform/values/taskQueue';
import { withBrowserLock } from './browserLock';

const askAgainMs = 50;
/** A start has pauses of half a second on a slow phone. */
const idleMs = 2000;

export interface LeaseEnds {
  /** Begins when this tab gets the lock. Uses do not wait for it, and must hold without it. */
  take(): void;
  /** Runs before another tab may have it. */
  leave(): Promise<unknown>;
}

/** Lets go of the lock, once it is granted. A browser that refused it answers nothing. */
export type EarlyLock = Promise<(() => void) | undefined>;

/**
 * A lock between tabs that stays with the tab that used it last until another one asks for it: one tab alone, as
 * nearly always, takes it once and not for every use. Answers how to use it; uses run one after the other. Who has asked for
 * the lock already gives it as `early`.
 */
export function createLease(
  name: string,
  { take, leave }: LeaseEnds,
  early?: EarlyLock,
): <T>(work: () => Promise<T>) => Promise<T> {
  const others = openBroadcastChannel<'wanted'>(`${name}:wanted`);
  const inTurn = createTaskQueue();
  let release: (() => void) | undefined;
  let wanted = false;
  let idle: ReturnType<typeof setTimeout> | undefined;

  function waitForLock(): Promise<() => void> {
    return new Promise((granted, failed) => {
      withBrowserLock(name, () => new Promise<void>((free) => granted(free))).catch(failed);
    });
  }

  async function acquire() {
    others?.post('wanted');
    // Another tab may get the lock before this one, and may not have been there to hear the first call.
    const asking = setInterval(() => others?.post('wanted'), askAgainMs);
    try {
      release = (await early) ?? (await waitForLock());
    } finally {
      early = undefined;
      clearInterval(asking);
    }
    take();
  }

  async function letGo() {
    clearTimeout(idle);
    wanted = false;
    const free = release;
    release = undefined;
    if (!free) return;
    // What was done under the lock is done, even if leaving it was not tidy.
    await leave().catch((error: unknown) => console.error(`${name} was left in disorder.`, error));
    free();
  }

  others?.onMessage(() => {
    wanted = true;
    if (release) inTurn(letGo);
  });
  // A hidden page may be put to sleep at any moment, and must not take the lock to sleep with it.
  document.addEventListener('visibilitychange', () => {
    if (document.hidden && release) inTurn(letGo);
  });

  const use = <T>(work: () => Promise<T>) =>
    inTurn(async () => {
      clearTimeout(idle);
      if (!release) await acquire();
      try {
        return await work();
      } finally {
        if (wanted || document.hidden) await letGo();
        else idle = setTimeout(() => inTurn(letGo), idleMs);
      }
    });
  // The lock that came early is taken, and let go of soon should nobody need it.
  if (early) use(async () => undefined).catch(() => undefined);
  return use;
}
