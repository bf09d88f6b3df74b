import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import type { Employee } from '@/apps/korvel/offline/employees/records';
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

/** Only the cloud knows who works in a branch that this device doesn't see. Without a network nobody is found. */
export async function joinColleague(newcomer: Newcomer): Promise<Employee | undefined> {
  const { businessId, branchId, email = '' } = newcomer;
  if (!email.trim() || !isCloudWorkspaceScope(businessId, branchId)) return undefined;
  const cloud = await openCloud();
  if (!cloud) return undefined;
  const asking = cloud.rpc('korvel_join_colleague', { p_branch_id: branchId, p_email: email });
  const id: unknown = await withinTime(asking, ANSWER_MS, 'Network request failed').then(
    ({ data }) => data,
    () => undefined,
  );
  if (typeof id !== 'string') return undefined;
  for (const end = Date.now() + ARRIVAL_MS; Date.now() < end; await rest()) {
    const employee = await employeeById(id);
    if (employee) return employee;
  }
  throw new UserActionError(
    'They work in another branch already, and were added here. They are in the list in a moment.',
  );
}
