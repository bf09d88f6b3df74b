import type { Sitting } from '@/apps/korvel/offline/devices/sittings';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { type TypedPin, typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { randomBytes, sha256Hex, toHex } from '@/platform/values/crypto';

// The next one at a device can read what it sends. So what proves a PIN goes up only while its holder sits there, and with it the hash of
// a token for when they sit there without a network. Only who types the PIN can work it out. Each token is the hash of the next one:
// the cloud knows the next by the last, and nobody who has read one can tell those that follow.

interface TokenSeed {
  /** Of the PIN that makes the tokens. */
  salt: string;
  nonce: string;
  /** Those without a network since, each with a token of its own. */
  sittings?: readonly string[];
}

/** As many as the cloud looks ahead. */
const TOKENS = 100;

/** By employee. */
const seeds = createJsonStore<Readonly<Record<string, TokenSeed>>>({
  key: 'korvel.sittingTokens.v1',
  owner: 'installation',
  defaults: () => ({}),
});

async function tokenAt(place: number, { hash }: TypedPin, { nonce }: TokenSeed): Promise<string> {
  let token = await sha256Hex(`${nonce}:${hash}`);
  for (let later = TOKENS; later > place; later -= 1) token = await sha256Hex(token);
  return token;
}

/**
 * The proof of a PIN that was just typed, and what tells the next token when its holder comes without a network. The tokens go on as they
 * were: this may never arrive.
 */
async function proofNow(employeeId: string, typed: TypedPin) {
  const { [employeeId]: seed } = await seeds.update((all) => {
    const { salt, sittings = [] } = all[employeeId] ?? {};
    if (salt === typed.salt && sittings.length < TOKENS / 2) return all;
    return { ...all, [employeeId]: { salt: typed.salt, nonce: toHex(randomBytes(16)) } };
  });
  return { ...typed, ...(seed && { nextToken: await tokenAt(seed.sittings?.length ?? 0, typed, seed) }) };
}

/** The token of a sitting that has ended. It stays the same: the cloud may have had it before, and its answer was lost. */
async function proofThen(employeeId: string, typed: TypedPin, sittingId: string) {
  const { [employeeId]: seed } = await seeds.update((all) => {
    const known = all[employeeId];
    if (!known || known.sittings?.includes(sittingId)) return all;
    return { ...all, [employeeId]: { ...known, sittings: [...(known.sittings ?? []), sittingId] } };
  });
  const place = (seed?.sittings?.indexOf(sittingId) ?? 0) + 1;
  return seed?.salt === typed.salt && place <= TOKENS ? { token: await tokenAt(place, typed, seed) } : {};
}

/** Answers by what the cloud knows that it was they who sat there; nothing where nobody has typed a PIN since the app was started. */
export async function proofOfSitting({ id, employeeId, endedAt, isProved }: Sitting): Promise<object> {
  const typed = employeeId && typedPinOf(employeeId);
  if (!typed || (endedAt && isProved)) return {};
  return endedAt ? proofThen(employeeId, typed, id) : proofNow(employeeId, typed);
}
