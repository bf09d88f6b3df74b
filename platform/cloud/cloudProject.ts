import { buildSettings } from './buildSettings';

const LOOPBACK_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]']);

/** Sign-ins travel encrypted; only a cloud on this very machine may be reached without. */
function isUsableAddress(address: string): boolean {
  try {
    const { protocol, hostname } = new URL(address);
    return protocol === 'https:' || (protocol === 'http:' && LOOPBACK_HOSTS.has(hostname));
  } catch {
    return false;
  }
}

const { supabaseUrl: address, supabaseKey: publicKey } = buildSettings;

/** The hosted project of this build; null in one that works on the device alone. */
export const cloudProject = address && publicKey && isUsableAddress(address) ? { address, publicKey } : null;

export const isSupabaseConfigured: boolean = cloudProject !== null;
