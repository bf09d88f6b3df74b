import { createClient } from '@supabase/supabase-js';

const setting = (name: string) => Deno.env.get(name) ?? '';
const options = { auth: { persistSession: false, autoRefreshToken: false } };

/** Acts with the rights of whoever called the function. */
export const callerClient = (request: Request) =>
  createClient(setting('SUPABASE_URL'), setting('SUPABASE_ANON_KEY'), {
    ...options,
    global: { headers: { Authorization: request.headers.get('Authorization') ?? '' } },
  });

/** Acts as a visitor without an account. */
export const visitorClient = () =>
  createClient(setting('SUPABASE_URL'), setting('SUPABASE_ANON_KEY'), options);

/** Passes every rule: only for what the caller has been allowed before. */
export const serviceClient = () =>
  createClient(setting('SUPABASE_URL'), setting('SUPABASE_SERVICE_ROLE_KEY'), options);
