import { hmacSha256, sha256, pbkdf2Sha256 as stretch } from './sha256';

const encode = (text: string) => new TextEncoder().encode(text);

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Of the text's UTF-8 form, in lower-case hexadecimal. */
export async function sha256Hex(text: string): Promise<string> {
  return toHex(sha256(encode(text)));
}

export async function sha256Bytes(bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  return sha256(bytes);
}

export async function hmacSha256Hex(key: string | Uint8Array, message: string): Promise<string> {
  return toHex(hmacSha256(typeof key === 'string' ? encode(key) : key)(encode(message)));
}

export async function pbkdf2Sha256(input: {
  password: string;
  salt: Uint8Array;
  iterations: number;
  bytes: number;
}): Promise<Uint8Array<ArrayBuffer>> {
  return stretch({ ...input, password: encode(input.password) });
}
