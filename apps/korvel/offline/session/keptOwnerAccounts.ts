import type { AuthSession, AuthUser } from '@supabase/supabase-js';
import { readStoredAuthSession, replaceStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { createSecretRecords } from '@/platform/storage/secretRecords';

// An owner who started without a password has no other proof of who they are than the session on this device.
// Ending it would lock them out of their business for good, so it is put aside here instead.

/** The kept sessions, by user id. */
const keptAccounts = createSecretRecords<AuthSession>('korvel.auth.keptOwnerAccounts.v1');

export function isPasswordlessOwner(user: AuthUser | null | undefined): boolean {
  return user?.is_anonymous === true;
}

/** Puts the device's own session aside when it is such an owner's. Call it before another one takes its place. */
export async function keepPasswordlessOwner(): Promise<void> {
  const session = await readStoredAuthSession();
  if (!session || !isPasswordlessOwner(session.user)) return;
  await keptAccounts.change((accounts) => ({ ...accounts, [session.user.id]: session }));
}

/** Signs the owner in again, with or without a network. False when nothing was put aside for them. */
export async function returnKeptOwner(userId: string): Promise<boolean> {
  const { [userId]: session } = await keptAccounts.read();
  if (!session) return false;
  await replaceStoredAuthSession(session);
  await forgetKeptOwner(userId);
  return true;
}

export async function forgetKeptOwner(userId: string): Promise<void> {
  await keptAccounts.change(({ [userId]: _, ...others }) => others);
}
