import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

const ANSWER_MS = 4_000;
const ARRIVAL_MS = 10_000;
const rest = () => new Promise((resolve) => setTimeout(resolve, 300));

interface Newcomer {
  businessId: string;
  branchId: string;
  fullName: string;
  email?: string;
}

/** Their id, once the cloud has found somebody of this name and e-mail. With `joins` they work in this branch from now on. */
async function askCloud(newcomer: Newcomer, joins: boolean): Promise<string | undefined> {
  const { businessId, branchId, fullName, email = '' } = newcomer;
  if (!email.trim() || !isCloudWorkspaceScope(businessId, branchId)) return undefined;
  const cloud = await openCloud();
  if (!cloud) return undefined;
  const asking = cloud.rpc('korvel_join_colleague', {
    p_branch_id: branchId,
    p_full_name: fullName,
    p_email: email,
    p_joins: joins,
  });
  const id: unknown = await withinTime(asking, ANSWER_MS, 'Network request failed').then(
    ({ data }) => data,
    () => undefined,
  );
  return typeof id === 'string' ? id : undefined;
}

/** Only the cloud knows who works in a branch that this device doesn't see. Without a network nobody is found. */
export const findColleague = (newcomer: Newcomer): Promise<string | undefined> => askCloud(newcomer, false);

export async function joinColleague(newcomer: Newcomer): Promise<Employee> {
  const id = await askCloud(newcomer, true);
  if (!id)
    throw new UserActionError('They could not be added from their other branch. Try again in a moment.');
  for (const end = Date.now() + ARRIVAL_MS; Date.now() < end; await rest()) {
    const employee = await employeeById(id);
    if (employee) return employee;
  }
  throw new UserActionError(
    'They work in another branch already, and were added here. They are in the list in a moment.',
  );
}
