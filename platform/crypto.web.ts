import { toHex } from './digests';

export { hmacSha256Hex, pbkdf2Sha256, sha256Bytes, sha256Hex, toHex } from './digests';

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
