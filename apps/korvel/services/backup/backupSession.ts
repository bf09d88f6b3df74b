import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { pulledBranches } from '@/apps/korvel/offline/sync/syncCursors';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { hasMatchingSupabaseKorvelSession } from '@/apps/korvel/services/cloud/cloudSession';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export async function backupSession(): Promise<KorvelSession> {
  const session = await getKorvelSession();
  if (!session) throw new UserActionError('Your role does not allow this action.');
  if (isPractice(session.businessId)) {
    throw new UserActionError('The practice shop has no backups. Go back to your own business first.');
  }
  return session;
}

/**
 * Whether a cloud has the business. Its id doesn't tell, as one that was set up offline has the same kind; who is signed in does,
 * and what has ever come from there.
 */
export const isInCloud = async (session: KorvelSession): Promise<boolean> =>
  (await hasMatchingSupabaseKorvelSession(session)) || (await pulledBranches(session.businessId)).length > 0;
