import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { appState } from '@/platform/appState';
import { buildSettings } from '@/platform/buildSettings';
import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';

/** Where the auth session survives a restart: the secure store, or the key-value store where there is none. */
const authStorage = {
  async getItem(key: string): Promise<string | null> {
    if (!(await secureStore.isAvailable())) return keyValueStore.getItem(key);
    const secured = await secureStore.getItem(key);
    if (secured !== null) return secured;
    const plain = await keyValueStore.getItem(key);
    if (plain === null) return null;
    await secureStore.setItem(key, plain);
    await keyValueStore.removeItem(key);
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

/** A request that a bad connection never answers would hold up whatever waits for it. Files take their time. */
const ANSWER_WITHIN_MS = 60_000;

const cloudFetch: typeof fetch = (input, init) => {
  const address = input instanceof Request ? input.url : String(input);
  if (address.includes('/storage/v1/')) return fetch(input, init);
  const limit = new AbortController();
  const abort = () => limit.abort();
  // Never cleared, so that it also ends an answer whose headers came and whose body never does.
  const timer: unknown = setTimeout(abort, ANSWER_WITHIN_MS);
  if (typeof timer === 'object' && timer && 'unref' in timer) (timer as { unref(): void }).unref();
  if (init?.signal?.aborted) abort();
  init?.signal?.addEventListener('abort', abort);
  return fetch(input, { ...init, signal: limit.signal });
};

const LOOPBACK_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]']);

/** Sign-ins travel encrypted; only a cloud on this very machine may be reached without. */
export function isUsableCloudAddress(address: string): boolean {
  try {
    const { protocol, hostname } = new URL(address);
    return protocol === 'https:' || (protocol === 'http:' && LOOPBACK_HOSTS.has(hostname));
  } catch {
    return false;
  }
}

const cloudAddress = (buildSettings.supabaseUrl ?? '').trim();
const publicKey = (buildSettings.supabaseKey ?? '').trim();

export const isSupabaseConfigured: boolean = isUsableCloudAddress(cloudAddress) && publicKey !== '';

// Supabase's own default name: a session stored by an earlier build stays signed in.
const storageKey = isSupabaseConfigured
  ? `sb-${new URL(cloudAddress).hostname.split('.')[0]}-auth-token`
  : '';

/** The client of the hosted project, or null in a build that works on the device alone. */
export const supabase: SupabaseClient | null = isSupabaseConfigured
  ? createClient(cloudAddress, publicKey, {
      auth: {
        storage: authStorage,
        storageKey,
        persistSession: true,
        autoRefreshToken: true,
        detectSessionInUrl: false,
        flowType: 'pkce',
      },
      global: { fetch: cloudFetch },
    })
  : null;

// A browser tells the client itself when its page is hidden; a phone does not.
if (supabase && typeof document === 'undefined') {
  appState.subscribe((state) => {
    if (state === 'active') void supabase.auth.startAutoRefresh();
    else void supabase.auth.stopAutoRefresh();
  });
}

/**
 * The user of the auth session that this device holds, expired or not. The client's own `getSession` would
 * first try to refresh an expired one, and wait for a network that may not be there.
 */
export async function readStoredAuthUserId(): Promise<string | null> {
  if (!supabase) return null;
  const text = await authStorage.getItem(storageKey);
  if (!text) return null;
  const stored: unknown = JSON.parse(text);
  const user = typeof stored === 'object' && stored !== null && 'user' in stored ? stored.user : null;
  if (typeof user !== 'object' || user === null || !('id' in user)) return null;
  return typeof user.id === 'string' ? user.id : null;
}
