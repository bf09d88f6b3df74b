import { hmacSha256, pbkdf2Sha256 as stretch } from './sha256';

const encode = (text: string) => new TextEncoder().encode(text);

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** The rest of a platform's digests, given its quickest way to SHA-256. */
export function createDigests(
  sha256Bytes: (bytes: Uint8Array<ArrayBuffer>) => Promise<Uint8Array<ArrayBuffer>>,
) {
  return {
    sha256Bytes,

    /** Of the text's UTF-8 form, in lower-case hexadecimal. */
    sha256Hex: async (text: string): Promise<string> => toHex(await sha256Bytes(encode(text))),

    async hmacSha256Hex(key: string | Uint8Array, message: string): Promise<string> {
      return toHex(hmacSha256(typeof key === 'string' ? encode(key) : key)(encode(message)));
    },

    async pbkdf2Sha256(input: {
      password: string;
      salt: Uint8Array;
      iterations: number;
      bytes: number;
    }): Promise<Uint8Array<ArrayBuffer>> {
      return stretch({ ...input, password: encode(input.password) });
    },
  };
}
