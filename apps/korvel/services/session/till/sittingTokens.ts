import type { Sitting } from '@/apps/korvel/offline/devices/sittings';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { type TypedPin, typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { randomBytes, sha256Hex, toHex } from '@/platform/values/crypto';

// The next one at a device can read what it sends. So what proves a PIN goes up only while its holder sits there, and with it the hash of
// a token: that one proves, once, that it was they who have sat there without a network. Only who types the PIN can work it out.

interface TokenSeed {
  /** Of the PIN that makes the token. */
  salt: string;
  nonce: string;
  /** It went up: the next sitting takes another one. */
  isSent?: true;
}

/** By employee. */
const seeds = createJsonStore<Readonly<Record<string, TokenSeed>>>({
  key: 'korvel.sittingTokens.v1',
  owner: 'installation',
  defaults: () => ({}),
});

const tokenOf = ({ hash }: TypedPin, { nonce }: TokenSeed) => sha256Hex(`${nonce}:${hash}`);

/** The proof of a PIN that was just typed, and the hash of the token for when its holder comes without a network. */
async function proofNow(employeeId: string, typed: TypedPin) {
  const { [employeeId]: seed } = await seeds.update((all) => {
    const known = all[employeeId];
    if (known?.salt === typed.salt && !known.isSent) return all;
    return { ...all, [employeeId]: { salt: typed.salt, nonce: toHex(randomBytes(16)) } };
  });
  return { ...typed, ...(seed && { nextToken: await sha256Hex(await tokenOf(typed, seed)) }) };
}

/** The token of somebody who has left: the cloud may have had it before, and its answer was lost. */
async function proofThen(employeeId: string, typed: TypedPin) {
  const { [employeeId]: seed } = await seeds.update((all) => {
    const known = all[employeeId];
    return known && !known.isSent ? { ...all, [employeeId]: { ...known, isSent: true } } : all;
  });
  return seed?.salt === typed.salt ? { token: await tokenOf(typed, seed) } : {};
}

/** Answers by what the cloud knows that it was they who sat there; nothing where nobody has typed a PIN since the app was started. */
export async function proofOfSitting({ employeeId, endedAt, isProved }: Sitting): Promise<object> {
  const typed = employeeId && typedPinOf(employeeId);
  if (!typed || (endedAt && isProved)) return {};
  return endedAt ? proofThen(employeeId, typed) : proofNow(employeeId, typed);
}
