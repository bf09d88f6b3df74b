/*
 * Seals text with AES-256-GCM into base64 of the ciphertext followed by its 16-byte tag. Unsealing
 * needs the same key and number, since the nonce comes from the number and is not stored.
 */
import { createCipheriv, createDecipheriv } from 'node:crypto';
import type { Sealing } from '@/platform/values/sealing.types';
import { fromHex, nonceOf } from '@/platform/values/sealingBytes';

export const sealing: Sealing = {
  async seal(text, key, number) {
    const cipher = createCipheriv('aes-256-gcm', fromHex(key), nonceOf(number));
    const bytes = [cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()];
    return Buffer.concat(bytes).toString('base64');
  },
  async unseal(sealed, key, number) {
    const bytes = Buffer.from(sealed, 'base64');
    const cipher = createDecipheriv('aes-256-gcm', fromHex(key), nonceOf(number));
    cipher.setAuthTag(bytes.subarray(-16));
    // final throws if the tag does not match, so altered text is never returned.
    return cipher.update(bytes.subarray(0, -16), undefined, 'utf8') + cipher.final('utf8');
  },
};
