import { markTill, tillKeyOf } from '@/apps/korvel/offline/devices/tillKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { askAsTill } from '@/apps/korvel/services/session/till/tillCalls';
import type { DeviceSeatType } from './seatTypes';
import { connectTill } from './tillConnection';

/** The keys that a device needs to speak with the others of its branch, as the cloud last told them. */
export interface RelayKeys {
  /** The id of this connection: a device that is connected anew has another. */
  id: string;
  seat: DeviceSeatType;
  secret: string;
  others: ReadonlyArray<{
    id: string;
    seat: DeviceSeatType;
    /**
     * The key that this device shares with that one. Null for a device that came later: this one works the
     * key out from its own secret.
     */
    key: string | null;
  }>;
  /** Installations that the owner has removed: nobody but those who have heard of their sales brings these to the cloud. */
  lost: readonly string[];
  /** Resets and removals, signed for each device by its id, this one's too. */
  word: Readonly<Record<string, { text: string; mac: string }>>;
}

/**
 * Null: the owner has removed this device, and it has no place on the relay any more. Undefined: it was never connected, and
 * whoever is signed in may not connect it. Rejects without an answer of the cloud.
 */
export async function fetchRelayKeys(branch: BranchScope): Promise<RelayKeys | null | undefined> {
  const ask = () => askAsTill<RelayKeys>(branch, { action: 'relayKeys' });
  const answer = (await ask()) ?? ((await connectTill(branch)) ? await ask() : undefined);
  // This device may have heard before that it was disconnected.
  if (!answer) return (await tillKeyOf(branch))?.isDisconnected ? null : undefined;
  if (answer.error === 'till_unknown') return undefined;
  if (answer.error === 'till_disconnected') {
    await markTill(branch, true);
    return null;
  }
  if (answer.error) throw new Error(answer.error);
  return answer as RelayKeys;
}
