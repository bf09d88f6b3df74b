import type { SupabaseClient } from '@supabase/supabase-js';
import { openCloud } from '@/platform/cloud/openCloud';
import { AuthNotConfiguredError } from './authErrors';

export async function requireCloud(): Promise<SupabaseClient> {
  const cloud = await openCloud();
  if (!cloud) throw new AuthNotConfiguredError();
  return cloud;
}
