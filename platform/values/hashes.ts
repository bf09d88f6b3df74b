import { hmac } from '@noble/hashes/hmac.js';
import { pbkdf2 } from '@noble/hashes/pbkdf2.js';
import { sha256 as sha256Of } from '@noble/hashes/sha2.js';
import type { Hashes } from './digests';

/** Answers at once, where the device's own way would have to be waited for. */
export const sha256 = (bytes: Uint8Array): Uint8Array<ArrayBuffer> => new Uint8Array(sha256Of(bytes));

/**
 * Hashes in plain code: for phones, where a call into the device for each of thousands of rounds would take
 * minutes, and for pages that came over plain http, from which browsers hide theirs.
 */
export const plainHashes: Hashes = {
  sha256: async (bytes) => sha256(bytes),
  hmacSha256: async (key, message) => new Uint8Array(hmac(sha256Of, key, message)),
  pbkdf2Sha256: async ({ password, salt, iterations, bytes }) =>
    new Uint8Array(pbkdf2(sha256Of, password, salt, { c: iterations, dkLen: bytes })),
};
