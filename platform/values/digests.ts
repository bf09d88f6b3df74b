type Bytes = Uint8Array<ArrayBuffer>;

export interface KeyStretching {
  password: Bytes;
  salt: Bytes;
  iterations: number;
  bytes: number;
}

export interface Hashes {
  sha256(bytes: Bytes): Promise<Bytes>;
  hmacSha256(key: Bytes, message: Bytes): Promise<Bytes>;
  pbkdf2Sha256(input: KeyStretching): Promise<Bytes>;
}

const encode = (text: string): Bytes => new Uint8Array(new TextEncoder().encode(text));

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/**
 * The digests that the app asks for, made from a platform's quickest ways to them. Texts count in their UTF-8
 * form.
 */
export function createDigests({ sha256, hmacSha256, pbkdf2Sha256 }: Hashes) {
  return {
    sha256Bytes: sha256,

    /** In lower-case hexadecimal. */
    sha256Hex: async (text: string): Promise<string> => toHex(await sha256(encode(text))),

    async hmacSha256Hex(key: string | Bytes, message: string): Promise<string> {
      return toHex(await hmacSha256(typeof key === 'string' ? encode(key) : key, encode(message)));
    },

    /** A hash that takes so many rounds to make, and as many for each guess. */
    stretch: async (password: string, salt: string, rounds: number): Promise<string> =>
      toHex(
        await pbkdf2Sha256({
          password: encode(password),
          salt: encode(salt),
          iterations: rounds,
          bytes: 32,
        }),
      ),
  };
}
