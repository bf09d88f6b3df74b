/*
 * Hands out the Supabase client and throws where there is none, sparing callers a null check.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { supabase } from '@/platform/supabase';
import { AuthNotConfiguredError } from './authErrors';

export function requireCloud(): SupabaseClient {
  if (!supabase) throw new AuthNotConfiguredError();
  return supabase;
}
