import { createNamedQueues } from '@/platform/values/taskQueue';

const inThisTab = createNamedQueues();

const AGAIN_MS = 50;

/**
 * Browsers hide their locks from pages that came over plain http; such a page guards only itself. While a page shows its print window
 * it calls nothing back: the browser then refuses a lock whose turn has come, and it is asked for anew once the window is closed.
 */
export async function withBrowserLock<T>(name: string, work: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks;
  if (!locks) return inThisTab(name, work);
  let hasBegun = false;
  const begin = () => {
    hasBegun = true;
    return work();
  };
  for (;;) {
    try {
      return (await locks.request(name, begin)) as T;
    } catch (error) {
      if (hasBegun || !/no longer runnable/.test(String(error))) throw error;
      await new Promise((resolve) => setTimeout(resolve, AGAIN_MS));
    }
  }
}

export async function isBrowserLockHeld(name: string): Promise<boolean> {
  const state = await globalThis.navigator?.locks?.query();
  return state?.held?.some((lock) => lock.name === name) ?? false;
}
