import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { onConnectivityChange } from './connectivity';

/**
 * Says since when this device hears nothing of the others: kept, since a page that is loaded anew has heard
 * nothing either.
 */
const lost = createJsonStore<{ since?: string }>({
  key: 'korvel.contactLost.v1',
  defaults: () => ({}),
  owner: 'installation',
});

/** The network and the line to the cloud each have to stand. */
const broken = new Set<'network' | 'line'>();

/** A page that was loaded anew sees a network first, and hears of the line seconds later: by then it knows whether contact is back. */
const LINE_TOLD_MS = 20_000;
let isLineKnown = false;

export function noteContact(part: 'network' | 'line', isThere: boolean): void {
  if (isThere) broken.delete(part);
  else broken.add(part);
  if (part === 'line') isLineKnown = true;
  const isLost = broken.size > 0;
  lost
    .update((before) => {
      if (isLost === (before.since !== undefined) || (!isLost && !isLineKnown)) return before;
      return isLost ? { since: new Date().toISOString() } : {};
    })
    .catch(() => undefined);
}

let isListening = false;

export const branchContact = {
  lostSince: (): string | undefined => lost.peek()?.since,
  subscribe(listener: () => void): () => void {
    if (!isListening) {
      onConnectivityChange((online) => noteContact('network', online));
      // Where there is no cloud, nobody tells of a line.
      setTimeout(() => isLineKnown || noteContact('line', true), LINE_TOLD_MS);
    }
    isListening = true;
    const stop = lost.subscribe(listener);
    lost.load().then(listener, () => undefined);
    return stop;
  },
};
