import { createDigests, toHex } from './digests';
import { sha256 } from './sha256';

export { toHex } from './digests';

export const { sha256Bytes, sha256Hex, hmacSha256Hex, pbkdf2Sha256 } = createDigests(async (bytes) =>
  // Hidden from pages that came over plain http.
  crypto.subtle ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)) : sha256(bytes),
);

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
