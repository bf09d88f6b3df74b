import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { answerRightsHere } from '@/apps/korvel/offline/session/rightsHere';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { cashierViewModeService } from './cashierViewModeService';
import { roleManagementService } from './roleManagementService';
import { isRoleActive, resolveRolePermissions } from './roleRights';

/** Their role allows it, but not where they have entered with four digits. */
export class OwnAccountNeeded extends UserActionError {
  override name = 'OwnAccountNeeded';
}

interface Rights {
  session: KorvelSession | null;
  has(asked: readonly PermissionKey[], as?: KorvelSession | null): boolean;
}

async function rightsHere(): Promise<Rights> {
  const [session, state] = await Promise.all([
    getKorvelSession(),
    roleManagementService.getState(),
    cashierViewModeService.load(),
  ]);
  const has: Rights['has'] = (asked, as = session) => {
    if (!as || !isRoleActive(as.role, state, as)) return false;
    const held = resolveRolePermissions(as.role, state, as);
    return asked.some((right) => held.includes(right));
  };
  return { session, has };
}

/** Who acts here, if they hold any one of these rights. */
export async function whoMay(...rights: PermissionKey[]): Promise<KorvelSession | undefined> {
  const { session, has } = await rightsHere();
  return session && has(rights) ? session : undefined;
}

answerRightsHere(whoMay);

/** Those of some things that whoever acts here may see: each is for people with any one of its rights. */
export async function seenHere<Thing extends { for: readonly PermissionKey[] }>(
  things: readonly Thing[],
): Promise<Thing[]> {
  const { has } = await rightsHere();
  return things.filter((thing) => has(thing.for));
}

/**
 * Answers who acts, and where; fails with the sentence that they read when they may not do this here. Any one of several rights is
 * enough.
 */
export async function requireRight(...rights: PermissionKey[]): Promise<KorvelSession> {
  const { session, has } = await rightsHere();
  if (session && has(rights)) return session;
  throw session?.atMost && has(rights, { ...session, atMost: undefined })
    ? new OwnAccountNeeded('Log in with your own account to do this.')
    : new UserActionError('Your role does not allow this action.');
}
