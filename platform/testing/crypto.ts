import { randomBytes as bytesOf, pbkdf2Sync, randomUUID } from 'node:crypto';
import { createDigests } from '@/platform/values/digests';
import { plainHashes } from '@/platform/values/hashes';
import { onReset } from './reset';

export { toHex } from '@/platform/values/digests';

export const { sha256Bytes, sha256Hex, hmacSha256Hex } = createDigests(plainHashes);

/** Plain code would take a second for the many rounds of a PIN. */
export const stretch = async (password: string, salt: string, rounds: number): Promise<string> =>
  pbkdf2Sync(password, salt, rounds, 32, 'sha256').toString('hex');

let hasUuids = true;

onReset(() => {
  hasUuids = true;
});

export const hardenPassword = async (password: string, salt: string): Promise<string | null> =>
  stretch(password, salt, 600_000);

export const randomBytes = (count: number): Uint8Array<ArrayBuffer> => new Uint8Array(bytesOf(count));

export const randomUuid = (): string | null => (hasUuids ? randomUUID() : null);

export const testCrypto = {
  /** A device whose random source makes no UUIDs. */
  setUuids(available: boolean): void {
    hasUuids = available;
  },
};
