import { CryptoDigestAlgorithm, digest, getRandomBytes, randomUUID } from 'expo-crypto';
import { nativeModules } from '@/platform/device/nativeModules';
import { createDigests } from './digests';
import { plainHashes } from './hashes';

export { toHex } from './digests';

const digests = createDigests({
  ...plainHashes,
  sha256: async (bytes) => new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes)),
});
export const { sha256Bytes, sha256Hex, hmacSha256Hex } = digests;

/** Stretches a key by the phone's own code: the app's takes a minute for what keeps a PIN. */
export const stretch: typeof digests.stretch = (...given) =>
  nativeModules.keyStretching?.pbkdf2Sha256(...given) ?? digests.stretch(...given);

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
