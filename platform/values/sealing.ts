import { AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync } from 'expo-crypto';
import type { Sealing } from './sealing.types';
import { fromHex, nonceOf } from './sealingBytes';

const keyOf = (key: string) => AESEncryptionKey.import(fromHex(key));

export const sealing: Sealing = {
  async seal(text, key, number) {
    const nonce = { bytes: nonceOf(number) };
    const sealed = await aesEncryptAsync(new TextEncoder().encode(text), await keyOf(key), { nonce });
    return sealed.ciphertext({ includeTag: true, encoding: 'base64' });
  },
  async unseal(sealed, key, number) {
    const data = AESSealedData.fromParts(nonceOf(number), sealed);
    return new TextDecoder().decode(await aesDecryptAsync(data, await keyOf(key)));
  },
};
