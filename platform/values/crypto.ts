import { CryptoDigestAlgorithm, digest, getRandomBytes, randomUUID } from 'expo-crypto';
import { createDigests } from './digests';
import { plainHashes } from './hashes';

export { toHex } from './digests';

export const { sha256Bytes, sha256Hex, hmacSha256Hex, pbkdf2Sha256 } = createDigests({
  ...plainHashes,
  sha256: async (bytes) => new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes)),
});

/** A hash for places that others may read. Phones have a secure one, and would take too long to make it. */
export const hardenPassword = async (_password: string, _salt: string): Promise<string | null> => null;

export function randomBytes(count: number): Uint8Array<ArrayBuffer> {
  return new Uint8Array(getRandomBytes(count));
}

/** Null on a device whose random source makes no UUIDs. */
export function randomUuid(): string | null {
  try {
    return randomUUID();
  } catch {
    return null;
  }
}
