import { type AuthSession, createClient, type SupabaseClient } from '@supabase/supabase-js';
import { appState } from '@/platform/appState';
import { buildSettings } from '@/platform/buildSettings';
import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';
import { webPage } from '@/platform/webPage';

/** Where the auth session survives a restart: the secure store, or the key-value store where there is none. */
const authStorage = {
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
      // It moves the next time it is read; nobody is signed out for it.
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

/** A request that a bad connection never answers would hold up whatever waits for it. Files take their time. */
const ANSWER_WITHIN_MS = 60_000;

/**
 * The client ends a session when its renewal is answered with anything but a server fault. A server that is
 * busy and a network's own login page must not do that; only a plain refusal may.
 */
function asRenewalAnswer(response: Response): Response {
  const refused = [400, 401, 403].includes(response.status);
  const fromTheCloud = response.headers.get('content-type')?.includes('json');
  return response.ok || (refused && fromTheCloud) ? response : new Response(null, { status: 503 });
}

const cloudFetch: typeof fetch = async (input, init) => {
  const address = input instanceof Request ? input.url : String(input);
  if (address.includes('/storage/v1/')) return fetch(input, init);
  const limit = new AbortController();
  const abort = () => limit.abort();
  // Never cleared, so that it also ends an answer whose headers came and whose body never does.
  const timer: unknown = setTimeout(abort, ANSWER_WITHIN_MS);
  if (typeof timer === 'object' && timer && 'unref' in timer) (timer as { unref(): void }).unref();
  if (init?.signal?.aborted) abort();
  init?.signal?.addEventListener('abort', abort);
  const response = await fetch(input, { ...init, signal: limit.signal });
  return address.includes('grant_type=refresh_token') ? asRenewalAnswer(response) : response;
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

const cloudAddress = buildSettings.supabaseUrl ?? '';
const publicKey = buildSettings.supabaseKey ?? '';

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
if (supabase && !webPage) {
  appState.subscribe((state) => {
    if (state === 'active') void supabase.auth.startAutoRefresh();
    else void supabase.auth.stopAutoRefresh();
  });
}

/**
 * The auth session that this device holds, expired or not. The client's own `getSession` would first try to
 * renew an expired one, and wait for a network that may not be there.
 */
export async function readStoredAuthSession(): Promise<AuthSession | null> {
  if (!supabase) return null;
  const text = await authStorage.getItem(storageKey);
  const stored: unknown = text ? JSON.parse(text) : null;
  const isSession = typeof stored === 'object' && stored !== null && 'refresh_token' in stored;
  return isSession ? (stored as AuthSession) : null;
}

/** Puts a session in the place of the device's own, or none, without a word to the cloud. */
export async function replaceStoredAuthSession(session: AuthSession | null): Promise<void> {
  if (!supabase) return;
  if (session) await authStorage.setItem(storageKey, JSON.stringify(session));
  else await authStorage.removeItem(storageKey);
}

export async function readStoredAuthUserId(): Promise<string | null> {
  return (await readStoredAuthSession())?.user?.id ?? null;
}
