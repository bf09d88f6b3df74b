import { pbkdf2Sha256, randomBytes, toHex } from '@/platform/crypto';

// The PIN itself stays out of the device's stores, its backups and its logs.

const MARK = 'pin1';
/** A slow phone checks a PIN within a blink. */
const ITERATIONS = 2000;

async function stretch(pin: string, saltHex: string): Promise<string> {
  const salt = new TextEncoder().encode(saltHex);
  return toHex(await pbkdf2Sha256({ password: pin, salt, iterations: ITERATIONS, bytes: 32 }));
}

/** The form in which an employee's record keeps their PIN. */
export async function protectQuickPin(pin: string): Promise<string> {
  const salt = toHex(randomBytes(16));
  return `${MARK}:${salt}:${await stretch(pin, salt)}`;
}

/** Takes as long for a wrong first character as for a wrong last one. */
function isSame(a: string, b: string): boolean {
  let difference = a.length ^ b.length;
  for (let index = 0; index < a.length; index += 1) {
    difference |= a.charCodeAt(index) ^ b.charCodeAt(index % Math.max(1, b.length));
  }
  return difference === 0;
}

export async function matchesQuickPin(typed: string, kept: string | undefined): Promise<boolean> {
  if (!kept) return false;
  const [mark, salt = '', hash = ''] = kept.split(':');
  // Records of before hold the PIN as it was typed.
  return mark === MARK ? isSame(await stretch(typed, salt), hash) : isSame(typed, kept);
}
