import { getRandomBytes, randomUUID } from 'expo-crypto';

export { hmacSha256Hex, pbkdf2Sha256, sha256Bytes, sha256Hex, toHex } from './digests';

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
