import {
  knownPinHash,
  lastPinSalt,
  learnPinHash,
  renewPinHash,
} from '@/apps/korvel/offline/settings/sharedPinRecords';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';
import { tryPin } from './pinLock';
import { isOfBefore, isSameHash, newPin, provePin } from './quickPin';

const ANSWER_MS = 8000;

type Answer = 'right' | 'wrong' | 'locked' | 'unknown';

async function askCloud(holder: string, salt: string, hash: string, next?: object): Promise<Answer> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return 'unknown';
  const request = cloud.rpc('korvel_check_quick_pin', {
    p_holder: holder,
    p_pin_salt: salt,
    p_pin_hash: hash,
    ...(next && { p_next: next }),
  });
  const answer = await withinTime(request, ANSWER_MS, 'late').catch(() => null);
  return (answer?.data as Answer | null | undefined) ?? 'unknown';
}

/**
 * A PIN that somebody has typed here, in a form that the cloud can check. It is kept for as long as the app
 * runs.
 */
export interface TypedPin {
  salt: string;
  hash: string;
}

const typed = new Map<string, TypedPin>();

export const typedPinOf = (holder: string): TypedPin | undefined => typed.get(holder);

/** Typed PINs whose salts and hashes are of before: the cloud takes better ones from whoever proves the PIN. */
const renewals = new Map<string, TypedPin & { pin: string }>();

/** Gives typed PINs a new hash, as soon as somebody is signed in to the cloud. */
export async function renewTypedPins(): Promise<void> {
  for (const [holder, { salt, hash, pin }] of [...renewals]) {
    const next = await newPin(pin);
    if ((await askCloud(holder, salt, hash, next)) !== 'right') continue;
    renewals.delete(holder);
    await renewPinHash({ holder, ...next }, salt);
  }
}

export function rememberTypedPin(holder: string, pin: string, proof: TypedPin): void {
  typed.set(holder, proof);
  if (!isOfBefore(proof.salt)) return;
  renewals.set(holder, { ...proof, pin });
  renewTypedPins().catch(() => undefined);
}

export interface PinHolder {
  holder: string;
  salt: string | null | undefined;
  /**
   * The sentences for when the cloud takes no more tries, and for when nobody can say whether the PIN is
   * right.
   */
  texts: Readonly<Record<'locked' | 'unknown', string>>;
}

/**
 * Whether this is the holder's PIN. A device on which it has not been typed yet has to ask the cloud, and rejects when
 * that gives no answer.
 */
export async function matchesSharedPin({ holder, salt, texts }: PinHolder, pin: string): Promise<boolean> {
  if (!salt || (isOfBefore(salt) && pin.length !== Number.parseInt(salt, 10))) return false;
  return tryPin(`pin:${holder}`, pin, async () => {
    const { hash, kept } = await provePin(pin, salt);
    const known = await knownPinHash(holder, salt);
    if (!known) {
      const lastSalt = await lastPinSalt(holder);
      const answer = await askCloud(holder, salt, hash);
      if (answer === 'locked' || answer === 'unknown') throw new UserActionError(texts[answer]);
      if (answer === 'wrong') return false;
      await learnPinHash({ holder, salt, hash: kept }, lastSalt).catch(() => undefined);
    } else if (!isSameHash(kept, known)) return false;
    rememberTypedPin(holder, pin, { salt, hash });
    return true;
  });
}
