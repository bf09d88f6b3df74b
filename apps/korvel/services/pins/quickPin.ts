import { randomBytes, sha256Hex, stretch, toHex } from '@/platform/values/crypto';

// The PIN itself stays out of the device's stores, its backups and its logs.

/** A third of a second on a shop's tablet, and as long for each guess: all PINs of four digits take an hour. */
const ROUNDS = 600_000;
const ROUNDS_BEFORE = 2000;

export const isPin = (text: string): boolean => /^\d{4,6}$/.test(text);

/** Salts began with the number of digits, and hashes were quick to make. Whoever types such a PIN gets better ones. */
export const isOfBefore = (salt: string): boolean => salt.includes('.');

export interface PinProof {
  /** By this the cloud knows that somebody has typed the PIN. */
  hash: string;
  /**
   * The text that devices and the cloud keep: it tells a right proof from a wrong one, and is none itself.
   */
  kept: string;
}

export async function provePin(pin: string, salt: string): Promise<PinProof> {
  const hash = await stretch(pin, salt, isOfBefore(salt) ? ROUNDS_BEFORE : ROUNDS);
  return { hash, kept: isOfBefore(salt) ? hash : await sha256Hex(hash) };
}

export interface NewPin {
  /** Changes with the PIN, and says nothing about it. */
  salt: string;
  /** The hash that is kept. */
  hash: string;
}

export async function newPin(pin: string): Promise<NewPin> {
  const salt = toHex(randomBytes(16));
  return { salt, hash: (await provePin(pin, salt)).kept };
}

/** Takes as long for a wrong first character as for a wrong last one. */
export function isSameHash(a: string, b: string): boolean {
  let difference = a.length ^ b.length;
  for (let index = 0; index < a.length; index += 1) {
    difference |= a.charCodeAt(index) ^ b.charCodeAt(index % Math.max(1, b.length));
  }
  return difference === 0;
}

// PINs that only this device has, each in one text.

const MARK = 'pin2';
const MARK_BEFORE = 'pin1';

export async function protectQuickPin(pin: string): Promise<string> {
  const { salt, hash } = await newPin(pin);
  return [MARK, salt, hash].join(':');
}

/** Kept in a way of before: in the clear, or under a hash that is quick to guess. */
export const isWeaklyKept = (kept: string): boolean => !kept.startsWith(`${MARK}:`);

export async function matchesQuickPin(typed: string, kept: string): Promise<boolean> {
  const [mark, salt = '', hash = ''] = kept.split(':');
  if (mark === MARK) return isSameHash((await provePin(typed, salt)).kept, hash);
  return mark === MARK_BEFORE
    ? isSameHash(await stretch(typed, salt, ROUNDS_BEFORE), hash)
    : isSameHash(typed, kept);
}
