import { keyValueStore } from '@/platform/storage/keyValueStore';

/**
 * Work that only one tab of a browser does at a time. Calls during a run share it. Other tabs wait for their turn, and
 * then have to go by what is stored, not by what they remember: little is left to do.
 */
export function createSharedRun<T>(name: string, work: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= keyValueStore.withLock(name, work).finally(() => {
      running = undefined;
    });
    return running;
  };
}
