import type { AuthSession } from '@supabase/supabase-js';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { cloudProject } from './cloudProject';

/** Where the auth session survives a restart: the secure store, or the key-value store where there is none. */
export const authStorage = {
  async getItem(key: string): Promise<string | null> {
    if (!(await secureStore.isAvailable())) return keyValueStore.getItem(key);
    const secured = await secureStore.getItem(key);
    if (secured !== null) return secured;
    const plain = await keyValueStore.getItem(key);
    if (plain === null) return null;
    try {
      await secureStore.setItem(key, plain);
      await keyValueStore.removeItem(key);
    } catch {
      // The session moves the next time it is read: nobody is signed out because this failed.
    }
    return plain;
  },
  async setItem(key: string, value: string): Promise<void> {
    if (await secureStore.isAvailable()) await secureStore.setItem(key, value);
    else await keyValueStore.setItem(key, value);
  },
  async removeItem(key: string): Promise<void> {
    if (await secureStore.isAvailable()) await secureStore.removeItem(key);
    await keyValueStore.removeItem(key);
  },
};

/** Supabase's own default name: a session stored by an earlier build stays signed in. */
export const authStorageKey = cloudProject
  ? `sb-${new URL(cloudProject.address).hostname.split('.')[0]}-auth-token`
  : '';

/**
 * The auth session that this device holds, expired or not. The client's own `getSession` would first try to
 * renew an expired one, and wait for a network that may not be there.
 */
export async function readStoredAuthSession(): Promise<AuthSession | null> {
  if (!cloudProject) return null;
  const text = await authStorage.getItem(authStorageKey);
  const stored: unknown = text ? JSON.parse(text) : null;
  const isSession = typeof stored === 'object' && stored !== null && 'refresh_token' in stored;
  return isSession ? (stored as AuthSession) : null;
}

/** Puts a session in the place of the device's own, or none, without a word to the cloud. */
export async function replaceStoredAuthSession(session: AuthSession | null): Promise<void> {
  if (!cloudProject) return;
  if (session) await authStorage.setItem(authStorageKey, JSON.stringify(session));
  else await authStorage.removeItem(authStorageKey);
}

export async function readStoredAuthUserId(): Promise<string | null> {
  return (await readStoredAuthSession())?.user?.id ?? null;
}
