import type { SupabaseClient } from '@supabase/supabase-js';
import { isSupabaseConfigured } from './cloudProject';

/**
 * The cloud client, for services that a first screen brings along: its own code, a quarter of the app's start, is loaded
 * by the first of them that asks. Null in a build that works on the device alone.
 */
export async function openCloud(): Promise<SupabaseClient | null> {
  if (!isSupabaseConfigured) return null;
  try {
    const { supabase } = await import('./supabase');
    return supabase;
  } catch (cause) {
    // A browser that cannot fetch the client could not reach the cloud with it either.
    throw new Error('Network request failed', { cause });
  }
}

export const signInApart = async (hashedToken: string): Promise<SupabaseClient> =>
  (await import('./supabase')).signInApart(hashedToken);
