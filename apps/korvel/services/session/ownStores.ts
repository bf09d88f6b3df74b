import { accountOf } from '@/apps/korvel/offline/session/deviceAccounts';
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

/** Where several businesses share a device, nobody can say whose a value is that it kept for all of them. */
const hasOneBusiness = async () =>
  (await keyValueStore.keys(BRANCHES)).filter((key) => !isPractice(key.slice(BRANCHES.length))).length < 2;

/** Gives a value to whoever it belongs to that an earlier version kept for everybody. */
async function takeOver(key: string, ownKey: string, place: Place): Promise<void> {
  if ((await place.getItem(key)) === null) return;
  await keyValueStore.withLock(key, async () => {
    const text = await place.getItem(key);
    if (text === null || (await place.getItem(ownKey)) !== null || !(await hasOneBusiness())) return;
    await place.setItem(ownKey, text);
    await place.removeItem(key);
    announceStoredValue(ownKey);
  });
}

/** Answers the key under which `place` keeps something for the account or the business at hand. */
export async function ownKeyOf(key: string, holder: Holder, place: Place = keyValueStore): Promise<string> {
  const session = await signedInHere();
  const id = session && holder === 'account' ? await accountOf(session) : session?.businessId;
  if (!session || !id) return key;
  const ownKey = `${key}:${id}`;
  const isTheirs = holder === 'business' ? !isPractice(id) : ownsBusiness(session.role);
  if (isTheirs) await takeOver(key, ownKey, place);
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
