import { createSecretRecords } from '@/platform/storage/secretRecords';
import { newUuid } from '@/platform/values/newUuid';
import { newTillSecret } from './tillKeys';

/** By this the cloud knows the device again that opened a pairing's code: whoever has the code alone gets nothing. */
export interface PairingKey {
  tillId: string;
  secret: string;
}

/** The keys by the token in the code: a page that is loaded anew in the middle goes on. */
const pairingKeys = createSecretRecords<PairingKey>('korvel.pairing.keys.v1');

export async function pairingKeyOf(token: string): Promise<PairingKey> {
  const fresh: PairingKey = { tillId: newUuid(), secret: newTillSecret() };
  // The keys for codes that this device opened before are dropped: they are of no use any more.
  const keys = await pairingKeys.change((known) => ({ [token]: known[token] ?? fresh }));
  return keys[token] ?? fresh;
}

export const forgetPairingKeys = (): Promise<unknown> => pairingKeys.change(() => ({}));
