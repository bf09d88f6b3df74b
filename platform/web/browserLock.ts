import { createNamedQueues } from '@/platform/values/taskQueue';

const inThisTab = createNamedQueues();

/** Browsers hide their locks from pages that came over plain http; such a page guards only itself. */
export function withBrowserLock<T>(name: string, work: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks;
  return locks ? (locks.request(name, work) as Promise<T>) : inThisTab(name, work);
}

export async function isBrowserLockHeld(name: string): Promise<boolean> {
  const state = await globalThis.navigator?.locks?.query();
  return state?.held?.some((lock) => lock.name === name) ?? false;
}
