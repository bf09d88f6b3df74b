import { createDigests, toHex } from './digests';
import { sha256 } from './sha256';

export { toHex } from './digests';

export const { sha256Bytes, sha256Hex, hmacSha256Hex, pbkdf2Sha256 } = createDigests(async (bytes) =>
  // Hidden from pages that came over plain http.
  crypto.subtle ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)) : sha256(bytes),
);

/** As many as are advised for this method: whoever takes the hash along shall not guess the password from it. */
const HARDENING_ITERATIONS = 600_000;

/** A hash for places that others may read; null where the device would take too long to make it. */
export async function hardenPassword(password: string, salt: string): Promise<string | null> {
  if (!crypto.subtle) return null;
  const encode = (text: string) => new TextEncoder().encode(text);
  const key = await crypto.subtle.importKey('raw', encode(password), 'PBKDF2', false, ['deriveBits']);
  const method = { name: 'PBKDF2', hash: 'SHA-256', salt: encode(salt), iterations: HARDENING_ITERATIONS };
  return toHex(new Uint8Array(await crypto.subtle.deriveBits(method, key, 256)));
}

export function randomBytes(count: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(count);
  // One call of the browser fills no more than this.
  for (let start = 0; start < count; start += 65_536) {
    crypto.getRandomValues(bytes.subarray(start, start + 65_536));
  }
  return bytes;
}

/** Null never comes from a browser: without a source of UUIDs of its own, one is made of random bytes. */
export function randomUuid(): string | null {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
  const bytes = randomBytes(16);
  // The two places that tell a random UUID from the other kinds.
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  return toHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}
