import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { onConnectivityChange } from './connectivity';

/** Since when this device hears nothing of the others: kept, since a page that is loaded anew has heard nothing either. */
const lost = createJsonStore<{ since?: string }>({
  key: 'korvel.contactLost.v1',
  defaults: () => ({}),
  owner: 'installation',
});

/** The network and the line to the cloud each have to stand. */
const broken = new Set<'network' | 'line'>();

export function noteContact(part: 'network' | 'line', isThere: boolean): void {
  if (isThere) broken.delete(part);
  else broken.add(part);
  const isLost = broken.size > 0;
  lost
    .update((before) => {
      if (isLost === (before.since !== undefined)) return before;
      return isLost ? { since: new Date().toISOString() } : {};
    })
    .catch(() => undefined);
}

let isListening = false;

export const branchContact = {
  lostSince: (): string | undefined => lost.peek()?.since,
  subscribe(listener: () => void): () => void {
    if (!isListening) onConnectivityChange((online) => noteContact('network', online));
    isListening = true;
    return lost.subscribe(listener);
  },
};
