import type { SupabaseClient } from '@supabase/supabase-js';
import { isSupabaseConfigured } from '@/platform/cloudProject';

/**
 * The cloud client for code that the first screen brings along: its own code, a fifth of the whole start, is loaded
 * when the first of them asks. Null in a build that works on the device alone; without a network it may fail.
 */
export async function openCloud(): Promise<SupabaseClient | null> {
  if (!isSupabaseConfigured) return null;
  const { supabase } = await import('@/platform/supabase');
  return supabase;
}
