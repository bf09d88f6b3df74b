import { AuthClient, type AuthError, type AuthSession } from '@supabase/supabase-js';
import { cloudProject } from './cloudProject';
import { authStorage, authStorageKey } from './storedAuthSession';

/** The secret that this device kept when it left for the sign-in page; without it a code is worth nothing. */
const verifierKey = (storageKey: string) => `${storageKey}-code-verifier`;

/**
 * The session for which a sign-in page's code stands. The client of the whole app would at once put it in the place of
 * the device's own.
 */
export async function exchangeSignInCode(
  code: string,
): Promise<{ session: AuthSession; error: null } | { session: null; error: AuthError | null }> {
  if (!cloudProject) return { session: null, error: null };
  const { address, publicKey } = cloudProject;
  const storageKey = `arrival-${code}`;
  const kept = await authStorage.getItem(verifierKey(authStorageKey));
  const memory = new Map(kept ? [[verifierKey(storageKey), kept]] : []);
  const client = new AuthClient({
    url: `${address}/auth/v1`,
    headers: { apikey: publicKey, Authorization: `Bearer ${publicKey}` },
    storageKey,
    storage: {
      getItem: (key) => memory.get(key) ?? null,
      setItem: (key, value) => void memory.set(key, value),
      removeItem: (key) => void memory.delete(key),
    },
    persistSession: true,
    autoRefreshToken: false,
    detectSessionInUrl: false,
    flowType: 'pkce',
  });
  const { data, error } = await client.exchangeCodeForSession(code);
  if (error) return { session: null, error };
  await authStorage.removeItem(verifierKey(authStorageKey));
  return { session: data.session, error: null };
}
