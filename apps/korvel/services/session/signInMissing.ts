import {
  hasMatchingSupabaseKorvelSession,
  isCloudKorvelSession,
} from '@/apps/korvel/services/sync/cloudSession';
import { isAccountOnItsWay } from '@/apps/korvel/services/workspace/pendingLocalAccount';
import { loadVerifiedKorvelSession } from './verifiedSession';

/**
 * True when what somebody does here stays on this device because the cloud has no sign-in of theirs: it has forgotten
 * the one that it had, or their new account waits for the password.
 */
export async function isCloudSignInMissing(): Promise<boolean> {
  const session = await loadVerifiedKorvelSession();
  // Whoever has no e-mail cannot log in either.
  if (!session?.email || !isCloudKorvelSession(session)) return false;
  return !(await hasMatchingSupabaseKorvelSession(session)) && !(await isAccountOnItsWay(session.email));
}
