import type { Sealing } from './sealing.types';
import { fromHex, nonceOf } from './sealingBytes';

const keyOf = (key: string) =>
  crypto.subtle.importKey('raw', fromHex(key), 'AES-GCM', false, ['encrypt', 'decrypt']);

const BYTES_OF_A_CALL = 0x8000;

function toBase64(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += BYTES_OF_A_CALL) {
    text += String.fromCharCode(...bytes.subarray(start, start + BYTES_OF_A_CALL));
  }
  return btoa(text);
}

export const sealing: Sealing = {
  async seal(text, key, number) {
    const method = { name: 'AES-GCM', iv: nonceOf(number) };
    const sealed = await crypto.subtle.encrypt(method, await keyOf(key), new TextEncoder().encode(text));
    return toBase64(new Uint8Array(sealed));
  },
  async unseal(sealed, key, number) {
    const method = { name: 'AES-GCM', iv: nonceOf(number) };
    const bytes = Uint8Array.from(atob(sealed), (letter) => letter.charCodeAt(0));
    return new TextDecoder().decode(await crypto.subtle.decrypt(method, await keyOf(key), bytes));
  },
};
