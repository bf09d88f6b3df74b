import type { Broadcast } from './broadcast.types';

export type { Broadcast } from './broadcast.types';

/** A phone runs the app once: there is nobody to talk to. */
export function openBroadcastChannel<Message>(_name: string): Broadcast<Message> | null {
  return null;
}
