import { accountOf, ownerHere } from '@/apps/korvel/offline/session/deviceAccounts';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import {
  createJsonStoreFamily,
  type JsonStore,
  type ValueOptions,
} from '@/apps/korvel/offline/store/jsonStore';
import { announceStoredValue } from '@/apps/korvel/offline/store/storedValues';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { getSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { keyValueStore } from '@/platform/storage/keyValueStore';

// Several people share a device, one after the other. What belongs to an account or to a business lies under a key with its id:
// whoever comes next finds their own, or nothing, and whoever comes back finds what they had.

export type Holder = 'account' | 'business';

/** Who is signed in, and the business that is open in this browser tab. Null at the login page. */
export async function signedInHere(): Promise<KorvelSession | null> {
  const [verified, selected] = await Promise.all([
    loadVerifiedKorvelSession().catch(() => null),
    getSelectedBusinessBranch(),
  ]);
  const isOpen = verified && selected?.userId === verified.userId;
  return isOpen ? { ...verified, businessId: selected.businessId } : verified;
}

interface Place {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

const BRANCHES = 'korvel.branches.cache.';

/**
 * Answers the businesses of this device where all of them have one owner. Where several owners share it, nobody can say whose a value
 * is that it kept for all of them.
 */
async function businessesOfOneOwner(): Promise<string[] | undefined> {
  const cached = await keyValueStore.keys(BRANCHES);
  const businesses = cached.map((key) => key.slice(BRANCHES.length)).filter((id) => !isPractice(id));
  if (businesses.length < 2) return businesses;
  const begunHere = await listOwnerBusinesses();
  const owners = await Promise.all(
    businesses.map(
      async (id) =>
        (await ownerHere(id)) ?? begunHere.find(({ businessId }) => businessId === id)?.ownerUserId,
    ),
  );
  return owners[0] && owners.every((owner) => owner === owners[0]) ? businesses : undefined;
}

/** Gives a value to whoever it belongs to that an earlier version kept for everybody: one of a business held for all of its owner's. */
async function takeOver(key: string, ownKey: string, holder: Holder, place: Place): Promise<void> {
  if ((await place.getItem(key)) === null) return;
  await keyValueStore.withLock(key, async () => {
    const text = await place.getItem(key);
    const businesses = text === null ? undefined : await businessesOfOneOwner();
    if (text === null || !businesses) return;
    const others = holder === 'business' ? businesses.map((id) => `${key}:${id}`) : [];
    for (const own of new Set([ownKey, ...others])) {
      if ((await place.getItem(own)) !== null) continue;
      await place.setItem(own, text);
      announceStoredValue(own);
    }
    await place.removeItem(key);
  });
}

/** Answers the key under which `place` keeps something for the account or the business at hand. */
export async function ownKeyOf(key: string, holder: Holder, place: Place = keyValueStore): Promise<string> {
  const session = await signedInHere();
  const id = session && holder === 'account' ? await accountOf(session) : session?.businessId;
  if (!session || !id) return key;
  const ownKey = `${key}:${id}`;
  const isTheirs = holder === 'business' ? !isPractice(id) : ownsBusiness(session.role);
  if (isTheirs) await takeOver(key, ownKey, holder, place);
  return ownKey;
}

/** A value that each account, or each business, has for itself on this device. Answers that of whoever is here. */
export function createOwnStore<T>({
  key,
  owner,
  ...options
}: Omit<ValueOptions<T>, 'owner'> & { key: string; owner: Holder }): () => Promise<JsonStore<T>> {
  const family = createJsonStoreFamily<T>({ ...options, owner, prefix: key, keyOf: (own = key) => own });
  return async () => family.of(await ownKeyOf(key, owner));
}
