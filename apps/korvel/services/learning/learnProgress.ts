import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

type Listener = (completed: Set<string>) => void;

const stored = createJsonStore<readonly string[]>({
  key: 'korvel_learn_completed',
  owner: 'till',
  defaults: () => [],
  normalize: (value) =>
    Array.isArray(value) ? [...new Set(value.filter((id) => typeof id === 'string'))] : [],
});

/** Marked since the start: they count before they are stored, and where they can't be. */
let marked: ReadonlySet<string> = new Set();
let reading: Promise<unknown> | undefined;
const listeners = new Set<Listener>();

/** Which tutorials were finished on this device. Whoever gets the set may change it: it is a copy. */
export const getLearnProgressSnapshot = (): Set<string> => new Set([...(stored.peek() ?? []), ...marked]);

function tell() {
  const completed = getLearnProgressSnapshot();
  for (const listener of listeners) listener(completed);
}

stored.subscribe(tell);

/** Reads what is stored, once. */
export async function hydrateLearnProgress(): Promise<Set<string>> {
  reading ??= stored.load().then(tell, tell);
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
    stored.update((ids) => (ids.includes(id) ? ids : withMarked(ids))).catch(() => undefined);
  }
}
