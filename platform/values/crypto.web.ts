import { createDigests, type Hashes, toHex } from './digests';

export { toHex } from './digests';

const own: Hashes = {
  sha256: async (bytes) => new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)),
  async hmacSha256(key, message) {
    // A key is filled up with zeros; browsers take none that is empty.
    const bytes = key.length > 0 ? key : new Uint8Array(1);
    const method = { name: 'HMAC', hash: 'SHA-256' };
    const imported = await crypto.subtle.importKey('raw', bytes, method, false, ['sign']);
    return new Uint8Array(await crypto.subtle.sign('HMAC', imported, message));
  },
  async pbkdf2Sha256({ password, salt, iterations, bytes }) {
    const key = await crypto.subtle.importKey('raw', password, 'PBKDF2', false, ['deriveBits']);
    const method = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations };
    return new Uint8Array(await crypto.subtle.deriveBits(method, key, bytes * 8));
  },
};

/** Hidden from pages that came over plain http: they load what stands in for it. */
const quickest = async (): Promise<Hashes> => (crypto.subtle ? own : (await import('./hashes')).plainHashes);

export const { sha256Bytes, sha256Hex, hmacSha256Hex, stretch } = createDigests({
  sha256: async (bytes) => (await quickest()).sha256(bytes),
  hmacSha256: async (key, message) => (await quickest()).hmacSha256(key, message),
  pbkdf2Sha256: async (input) => (await quickest()).pbkdf2Sha256(input),
});

/**
 * The number of rounds that is advised for this method: whoever gets hold of the hash shall not guess the
 * password from it.
 */
const HARDENING_ITERATIONS = 600_000;

/** A hash for places that others may read; null where the device would take too long to make it. */
export const hardenPassword = async (password: string, salt: string): Promise<string | null> =>
  crypto.subtle ? stretch(password, salt, HARDENING_ITERATIONS) : null;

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
