import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { answerRightsHere } from '@/apps/korvel/offline/session/rightsHere';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { cashierViewModeService } from './cashierViewModeService';
import { roleManagementService } from './roleManagementService';

/** Who acts here, if they hold any one of these rights. */
export async function whoMay(...rights: PermissionKey[]): Promise<KorvelSession | undefined> {
  const [session, state] = await Promise.all([
    getKorvelSession(),
    roleManagementService.getState(),
    cashierViewModeService.load(),
  ]);
  const { isRoleActive, resolveRolePermissions } = roleManagementService;
  const held =
    session && isRoleActive(session.role, state, session)
      ? resolveRolePermissions(session.role, state, session)
      : [];
  return rights.some((right) => held.includes(right)) ? (session ?? undefined) : undefined;
}

answerRightsHere(whoMay);

/**
 * Answers who acts, and where; fails with the sentence that they read when their role may not do this here. Any one of
 * several rights is enough.
 */
export async function requireRight(...rights: PermissionKey[]): Promise<KorvelSession> {
  const session = await whoMay(...rights);
  if (!session) throw new UserActionError('Your role does not allow this action.');
  return session;
}
