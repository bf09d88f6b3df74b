import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { isCloudUuid, isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { readStoredAuthUserId } from '@/platform/storedAuthSession';

export function isCloudKorvelSession(session: KorvelSession | null | undefined): session is KorvelSession {
  return (
    Boolean(session) &&
    isCloudUuid(session?.userId) &&
    isCloudWorkspaceScope(session?.businessId, session?.branchId)
  );
}

/** True when this device's cloud sign-in belongs to the session's user, so that work may be pushed in its name. */
export async function hasMatchingSupabaseKorvelSession(
  session: KorvelSession | null | undefined,
): Promise<boolean> {
  if (!isCloudKorvelSession(session)) return false;
  try {
    return (await readStoredAuthUserId()) === session.userId;
  } catch {
    return false;
  }
}
