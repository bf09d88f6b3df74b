import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { randomBytes, toHex } from '@/platform/crypto';
import { keyValueStore } from '@/platform/keyValueStore';
import { newUuid } from '@/platform/newUuid';
import { secureStore } from '@/platform/secureStore';

/** By this the cloud knows a device again that somebody who manages roles has connected to a branch. */
export interface TillKey {
  id: string;
  secret: string;
  /** Takes the place of the secret at the next sign-in. Kept while the cloud may already know it. */
  next?: string;
  businessId: string;
  /** The owner wants nothing more from this device. */
  isDisconnected?: boolean;
}

const KEY = 'korvel.till.keys.v1';

/** By branch. */
type TillKeys = Record<string, TillKey>;

/** In no backup: whoever restored one elsewhere would bring another till along. Browsers have no safer place. */
const place = async () =>
  (await secureStore.isAvailable().catch(() => false)) ? secureStore : keyValueStore;

async function readKeys(): Promise<TillKeys> {
  const text = await (await place()).getItem(KEY);
  return text ? (JSON.parse(text) as TillKeys) : {};
}

async function changeKeys(change: (keys: TillKeys) => TillKeys): Promise<TillKeys> {
  return keyValueStore.withLock(KEY, async () => {
    const keys = change(await readKeys());
    await (await place()).setItem(KEY, JSON.stringify(keys));
    return keys;
  });
}

export const tillKeyOf = async ({ branchId }: BranchScope): Promise<TillKey | undefined> =>
  (await readKeys())[branchId];

export const newTillSecret = (): string => toHex(randomBytes(32));

export async function keepTillKey({ businessId, branchId }: BranchScope): Promise<TillKey> {
  const fresh: TillKey = { id: newUuid(), secret: newTillSecret(), businessId };
  const keys = await changeKeys((known) => ({ ...known, [branchId]: known[branchId] ?? fresh }));
  return keys[branchId] ?? fresh;
}

export const changeTillKey = (
  { branchId }: BranchScope,
  changes: Partial<Omit<TillKey, 'id' | 'businessId'>>,
): Promise<unknown> =>
  changeKeys((keys) => {
    const key = keys[branchId];
    return key ? { ...keys, [branchId]: { ...key, ...changes } } : keys;
  });

export const markTill = (scope: BranchScope, isDisconnected: boolean): Promise<unknown> =>
  changeTillKey(scope, { isDisconnected });

export const forgetTillKey = ({ branchId }: BranchScope): Promise<unknown> =>
  changeKeys(({ [branchId]: _, ...others }) => others);

/** Answers those that this device had. */
export async function forgetTillKeys(businessId: string): Promise<TillKey[]> {
  const isOfBusiness = (key: TillKey) => key.businessId === businessId;
  let forgotten: TillKey[] = [];
  await changeKeys((keys) => {
    forgotten = Object.values(keys).filter(isOfBusiness);
    return Object.fromEntries(Object.entries(keys).filter(([, key]) => !isOfBusiness(key)));
  });
  return forgotten;
}
