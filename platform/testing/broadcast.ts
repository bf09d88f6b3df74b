import type { Broadcast } from '@/platform/storage/broadcast.types';

export type { Broadcast } from '@/platform/storage/broadcast.types';

interface Channel {
  name: string;
  listeners: Set<(message: unknown) => void>;
}

const channels = new Set<Channel>();

/** Several channels of one name in a test stand for several tabs of a browser. */
export function openBroadcastChannel<Message>(name: string): Broadcast<Message> | null {
  const own: Channel = { name, listeners: new Set() };
  channels.add(own);
  return {
    post(message) {
      for (const channel of [...channels]) {
        if (channel === own || channel.name !== name) continue;
        for (const listener of [...channel.listeners]) listener(message);
      }
    },
    onMessage(listener) {
      const receive = (message: unknown) => listener(message as Message);
      own.listeners.add(receive);
      return () => {
        own.listeners.delete(receive);
      };
    },
    close() {
      channels.delete(own);
    },
  };
}
