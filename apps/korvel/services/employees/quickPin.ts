import { pbkdf2Sha256, randomBytes, toHex } from '@/platform/values/crypto';

// The PIN itself stays out of the device's stores, its backups and its logs.

const MARK = 'pin1';
/** A slow phone checks a PIN within a blink. */
const ITERATIONS = 2000;

export const isPin = (text: string): boolean => /^\d{4,6}$/.test(text);

export const newPinSalt = (): string => toHex(randomBytes(16));

export async function hashQuickPin(pin: string, saltText: string): Promise<string> {
  const salt = new TextEncoder().encode(saltText);
  return toHex(await pbkdf2Sha256({ password: pin, salt, iterations: ITERATIONS, bytes: 32 }));
}

/** A PIN in the form in which a device keeps it. */
export async function protectQuickPin(pin: string): Promise<string> {
  const salt = newPinSalt();
  return `${MARK}:${salt}:${await hashQuickPin(pin, salt)}`;
}

/** Takes as long for a wrong first character as for a wrong last one. */
export function isSameHash(a: string, b: string): boolean {
  let difference = a.length ^ b.length;
  for (let index = 0; index < a.length; index += 1) {
    difference |= a.charCodeAt(index) ^ b.charCodeAt(index % Math.max(1, b.length));
  }
  return difference === 0;
}

export async function matchesQuickPin(typed: string, kept: string): Promise<boolean> {
  const [mark, salt = '', hash = ''] = kept.split(':');
  // Devices of before kept the PIN as it was typed.
  return mark === MARK ? isSameHash(await hashQuickPin(typed, salt), hash) : isSameHash(typed, kept);
}
