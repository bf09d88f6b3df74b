/*
 * Lets a fresh cloud sign-in into the workspace that the device expects, and refuses it otherwise.
 * The role is read from the cloud by user, business and branch together, while a second query
 * confirms that the business is active and of the expected kind. Only when both agree is the
 * membership entered; until then nothing on the device is touched, which is what the error's
 * message promises.
 */
import { isKorvelRole, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { enterMembership } from './membership';

/** The one workspace that a sign-in has to lead to. */
export interface ExpectedWorkspace {
  businessId: string;
  branchId: string;
  businessVertical: BusinessVerticalId;
}

export class WorkspaceContextMismatchError extends Error {
  override name = 'WorkspaceContextMismatchError';
  constructor(readonly expectedVertical: BusinessVerticalId) {
    super(
      `This login is not assigned to the requested ${expectedVertical} workspace. ` +
        'The existing workspace on this device was not changed.',
    );
  }
}

async function readRoleIn(userId: string, workspace: ExpectedWorkspace): Promise<KorvelRole | undefined> {
  const { businessId, branchId, businessVertical } = workspace;
  const cloud = await requireCloud();
  // Neither query needs the other's answer, so they run side by side. No matching row gives null
  // data instead of an error.
  const [member, business] = await Promise.all([
    cloud
      .from('korvel_users')
      .select('business_id, branch_id, role_id, status')
      .eq('auth_user_id', userId)
      .eq('business_id', businessId)
      .eq('branch_id', branchId)
      .eq('status', 'active')
      .maybeSingle<{ role_id: string }>(),
    cloud
      .from('korvel_businesses')
      .select('id, business_vertical, status')
      .eq('id', businessId)
      .eq('business_vertical', businessVertical)
      .eq('status', 'active')
      .maybeSingle(),
  ]);
  // The role comes from the cloud as plain text, so it is checked against the known roles before
  // it is typed as one. A found member without a matching business still yields undefined.
  const role = member.data?.role_id;
  return business.data && isKorvelRole(role) ? role : undefined;
}

/** Joins a cloud sign-in to the workspace that this device holds, and to no other. */
export async function reconnectExpectedWorkspaceAfterAuth(
  input: ExpectedWorkspace & { userId: string; email: string },
): Promise<{ role: KorvelRole }> {
  const { userId, email, businessId, branchId, businessVertical } = input;
  // A lookup that throws counts as no role: without proof of membership nobody is let in.
  const role = await readRoleIn(userId, input).catch(() => undefined);
  if (!role) throw new WorkspaceContextMismatchError(businessVertical);
  await enterMembership({ userId, email }, { businessId, branchId });
  return { role };
}
