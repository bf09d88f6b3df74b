/*
 * Checks that finished tutorials survive a restart, and that those marked early are merged with
 * the stored ones. Each start loads the progress module afresh while the key-value store stays the
 * same, which stands for closing and reopening the app.
 */
import { keyValueStore } from '@/platform/storage/keyValueStore';

/**
 * Has to equal the key of the `finishedTutorials` store, or the tests would prepare an entry that
 * nobody reads.
 */
const KEY = 'korvel_learn_completed';

/** Starts the app with a memory of its own. */
function start() {
  let progress: typeof import('./learnProgress') | undefined;
  jest.isolateModules(() => {
    // Hands the isolated modules the store of this test; otherwise they would load a copy of their
    // own.
    jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
    progress = require('./learnProgress');
  });
  if (!progress) throw new Error('not loaded');
  return progress;
}

test('what is marked before the stored progress is read joins it', async () => {
  // Normalizing drops the 3, the null and the second “a”, which leaves “a” and “b”.
  await keyValueStore.setItem(KEY, '["a", 3, null, "b", "a"]');
  const progress = start();
  progress.markTutorialComplete('c');
  const heard: string[][] = [];
  progress.subscribeLearnProgress((completed) => {
    heard.push([...completed].sort());
    completed.clear();
  });
  // Subscribing tells the listener at once, and “c” was marked before that, so there is one call.
  // The listener also clears its set, which must not reach the progress itself.
  expect(heard).toEqual([['c']]);
  expect([...(await progress.hydrateLearnProgress())].sort()).toEqual(['a', 'b', 'c']);
  expect(heard.at(-1)).toEqual(['a', 'b', 'c']);
  progress.markTutorialComplete('d');
  // Nobody waits for the disk but the next start.
  await keyValueStore.withLock(KEY, async () => undefined);
  // The new start has nothing marked in memory, so “c” and “d” can only come from storage.
  expect([...(await start().hydrateLearnProgress())].sort()).toEqual(['a', 'b', 'c', 'd']);
});

test('unreadable progress counts as none', async () => {
  await keyValueStore.setItem(KEY, '{"a":');
  const progress = start();
  expect(await progress.hydrateLearnProgress()).toEqual(new Set());
});
