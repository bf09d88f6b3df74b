import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secretPlace } from '@/platform/storage/secretPlace';
import { forgetWrongTries, tryPin } from './pinLock';
import { isWeaklyKept, matchesQuickPin, protectQuickPin } from './quickPin';

/** The outcome of asking for a PIN. */
export interface PinCheckResult {
  authorized: boolean;
  /** There is no PIN to compare with. */
  notSet?: true;
}

/** Earlier versions kept the PIN as it was typed. */
const isInTheClear = (kept: string) => /^\d+$/.test(kept);

/** PINs of four to six digits: kept as a slow, salted hash, and never in a backup. */
export const pinStore = {
  /** The proof of the PIN. Rejects when the device cannot read: a PIN that is not readable is still there. */
  async read(key: string, formerKey?: string): Promise<string | null> {
    const place = await secretPlace();
    const found = await place.getItem(key);
    if (found && !isInTheClear(found)) return found;
    return keyValueStore.withLock(key, async () => {
      const kept = await place.getItem(key);
      const former = !kept && formerKey ? await keyValueStore.getItem(formerKey) : null;
      const plain = kept ?? former;
      if (!plain || !isInTheClear(plain)) return plain;
      const proof = await protectQuickPin(plain);
      await place.setItem(key, proof);
      if (former && formerKey) await keyValueStore.removeItem(formerKey);
      return proof;
    });
  },

  async write(key: string, pin: string): Promise<void> {
    await (await secretPlace()).setItem(key, await protectQuickPin(pin));
    await forgetWrongTries(key);
  },

  async remove(key: string): Promise<void> {
    await (await secretPlace()).removeItem(key);
    await forgetWrongTries(key);
  },

  async check(key: string, pin: string, formerKey?: string): Promise<PinCheckResult> {
    const proof = await pinStore.read(key, formerKey).catch(() => undefined);
    if (proof === null) return { authorized: false, notSet: true };
    if (proof === undefined) return { authorized: false };
    const authorized = await tryPin(key, pin, () => matchesQuickPin(pin, proof));
    const isStillKept = async () => (await pinStore.read(key)) === proof;
    if (authorized && isWeaklyKept(proof) && (await isStillKept())) await pinStore.write(key, pin);
    return { authorized };
  },
};
