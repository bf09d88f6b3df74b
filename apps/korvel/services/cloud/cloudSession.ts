import type { AuthUser } from '@supabase/supabase-js';
import { isBusinessWide } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudUuid, isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';

export function isCloudKorvelSession(session: KorvelSession | null | undefined): session is KorvelSession {
  return (
    Boolean(session) &&
    isCloudUuid(session?.userId) &&
    isCloudWorkspaceScope(session?.businessId, session?.branchId)
  );
}

/**
 * Answers in which branch a till works whose staff have a quick PIN; undefined for somebody's own account.
 */
export function tillOf(user: AuthUser | null | undefined): BranchScope | undefined {
  return user?.app_metadata?.till;
}

/**
 * Whether somebody may work by the till's sign-in. People who lead have a password, and more to send than a
 * till may.
 */
export const mayWorkByTill = ({ role }: KorvelSession): boolean => !isBusinessWide(role);

/** Whether the cloud takes this sign-in's word for the session: its own user's, or that of the till where they work. */
export function speaksFor(user: AuthUser | null | undefined, session: KorvelSession): boolean {
  if (user?.id === session.userId) return true;
  const till = tillOf(user);
  return (
    till?.businessId === session.businessId && till.branchId === session.branchId && mayWorkByTill(session)
  );
}

/** True when this device's cloud sign-in speaks for the session, so that work may be pushed in its name. */
export async function hasMatchingSupabaseKorvelSession(
  session: KorvelSession | null | undefined,
): Promise<boolean> {
  if (!isCloudKorvelSession(session)) return false;
  try {
    return speaksFor((await readStoredAuthSession())?.user, session);
  } catch {
    return false;
  }
}
