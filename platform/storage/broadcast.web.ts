import type { Broadcast } from './broadcast.types';

export type { Broadcast } from './broadcast.types';

/** Carries messages between the tabs of one browser; a tab never hears its own. */
export function openBroadcastChannel<Message>(name: string): Broadcast<Message> | null {
  if (typeof BroadcastChannel === 'undefined') return null;
  const channel = new BroadcastChannel(name);
  return {
    post(message) {
      try {
        channel.postMessage(message);
      } catch {
        // A closed channel has no listeners left.
      }
    },
    onMessage(listener) {
      const receive = (event: MessageEvent<Message>) => listener(event.data);
      channel.addEventListener('message', receive);
      return () => channel.removeEventListener('message', receive);
    },
    close: () => channel.close(),
  };
}
