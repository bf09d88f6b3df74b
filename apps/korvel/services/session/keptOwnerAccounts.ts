import type { AuthSession, AuthUser } from '@supabase/supabase-js';
import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';
import { readStoredAuthSession, replaceStoredAuthSession } from '@/platform/storedAuthSession';

// An owner who started without a password has no other proof of who they are than the session on this device.
// Ending it would lock them out of their business for good, so it is put aside here instead.

const KEY = 'korvel.auth.keptOwnerAccounts.v1';

/** By user id. */
type KeptAccounts = Record<string, AuthSession>;

export function isPasswordlessOwner(user: AuthUser | null | undefined): boolean {
  return user?.is_anonymous === true;
}

/** The same place as that of the session itself: the browser has no other. */
async function store() {
  return (await secureStore.isAvailable().catch(() => false)) ? secureStore : keyValueStore;
}

async function readAccounts(): Promise<KeptAccounts> {
  const text = await (await store()).getItem(KEY);
  return text ? (JSON.parse(text) as KeptAccounts) : {};
}

async function changeAccounts(change: (accounts: KeptAccounts) => KeptAccounts): Promise<void> {
  await keyValueStore.withLock(KEY, async () => {
    const accounts = change(await readAccounts());
    const place = await store();
    if (Object.keys(accounts).length > 0) await place.setItem(KEY, JSON.stringify(accounts));
    else await place.removeItem(KEY);
  });
}

/** Puts the device's own session aside when it is such an owner's. Call it before another one takes its place. */
export async function keepPasswordlessOwner(): Promise<void> {
  const session = await readStoredAuthSession();
  if (!session || !isPasswordlessOwner(session.user)) return;
  await changeAccounts((accounts) => ({ ...accounts, [session.user.id]: session }));
}

/** Signs the owner in again, with or without a network. False when nothing was put aside for them. */
export async function returnKeptOwner(userId: string): Promise<boolean> {
  const { [userId]: session } = await readAccounts();
  if (!session) return false;
  await replaceStoredAuthSession(session);
  await forgetKeptOwner(userId);
  return true;
}

export async function forgetKeptOwner(userId: string): Promise<void> {
  await changeAccounts(({ [userId]: _, ...others }) => others);
}
