import { randomBytes as bytesOf, randomUUID } from 'node:crypto';
import { onReset } from './reset';

export { hmacSha256Hex, pbkdf2Sha256, sha256Bytes, sha256Hex, toHex } from '@/platform/digests';

let hasUuids = true;

onReset(() => {
  hasUuids = true;
});

export const randomBytes = (count: number): Uint8Array<ArrayBuffer> => new Uint8Array(bytesOf(count));

export const randomUuid = (): string | null => (hasUuids ? randomUUID() : null);

export const testCrypto = {
  /** A device whose random source makes no UUIDs. */
  setUuids(available: boolean): void {
    hasUuids = available;
  },
};
