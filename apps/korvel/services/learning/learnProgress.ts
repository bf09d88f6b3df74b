import { finishedTutorials } from './learningStores';

type Listener = (completed: Set<string>) => void;

/** Marked since the start: they count before they are stored, and where they can't be. */
let marked: ReadonlySet<string> = new Set();
let reading: Promise<unknown> | undefined;
const listeners = new Set<Listener>();

/** Which tutorials were finished on this device. Whoever gets the set may change it: it is a copy. */
export const getLearnProgressSnapshot = (): Set<string> =>
  new Set([...(finishedTutorials.peek() ?? []), ...marked]);

function tell() {
  const completed = getLearnProgressSnapshot();
  for (const listener of listeners) listener(completed);
}

finishedTutorials.subscribe(tell);

/** Reads what is stored, once. */
export async function hydrateLearnProgress(): Promise<Set<string>> {
  reading ??= finishedTutorials.load().then(tell, tell);
  await reading;
  return getLearnProgressSnapshot();
}

export function subscribeLearnProgress(listener: Listener): () => void {
  listeners.add(listener);
  listener(getLearnProgressSnapshot());
  return () => listeners.delete(listener);
}

export function markTutorialComplete(id: string): void {
  const isNew = !getLearnProgressSnapshot().has(id);
  marked = new Set([...marked, id]);
  tell();
  if (isNew) {
    const withMarked = (ids: readonly string[]) => [...new Set([...ids, ...marked])];
    finishedTutorials.update((ids) => (ids.includes(id) ? ids : withMarked(ids))).catch(() => undefined);
  }
}
