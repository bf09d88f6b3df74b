import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { newEmployee } from '@/apps/korvel/offline/employees/employeeRules';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import { storeEmployee } from '@/apps/korvel/offline/employees/storeEmployee';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { earnersOf, salonCommissions } from '@/apps/korvel/offline/salon/commissionRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { openCloud } from '@/platform/cloud/openCloud';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

const NOTE =
  'Recovered automatically from a completed Brelis transaction after employee-cache reconciliation.';
/** Who did services in the last paydays has to be paid for them. */
const LOOK_BACK_DAYS = 90;

const tidy = (name: string | undefined) => (name ?? '').trim().toLowerCase();

/** Picks the ids that the cloud doesn't know; rejects when that cannot be said now. */
async function unknownToCloud(
  { businessId, branchId }: BranchScope,
  ids: readonly string[],
): Promise<string[]> {
  if (!isCloudWorkspaceScope(businessId, branchId)) return [...ids];
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const { data, error } = await cloud
    .from('korvel_employees')
    .select('id')
    .eq('business_id', businessId)
    .in('id', ids);
  if (error) throw error;
  const known = new Set(data.map(({ id }) => id));
  return ids.filter((id) => !known.has(id));
}

/** Finds the names of those who have earned something of late. */
async function namesOf({ businessId }: BranchScope, ids: readonly string[]): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  for (const id of ids) {
    const [last] = await salonCommissions.find(
      { businessId },
      {
        where: 'employee = ? AND day >= ?',
        params: [id, businessDateIn(-LOOK_BACK_DAYS)],
        order: 'day DESC',
        limit: 1,
      },
    );
    if (last) names.set(id, last.employeeName ?? '');
  }
  return names;
}

/** Answers whether anybody has earned something: until then there is nobody to look for. */
async function recover(branch: BranchScope): Promise<boolean> {
  // Commissions tell who did services, as each service has left one. The sales themselves are tens of
  // thousands, and name the same few.
  const earners = await earnersOf(branch);
  if (earners.length === 0) return false;
  // Also those who were deleted: no sale brings them back.
  const staff = (await loadEmployeeCache()).employees.filter(
    ({ businessId }) => businessId === branch.businessId,
  );
  const ids = new Set(staff.map(({ id }) => id));
  const names = new Set(staff.map(({ fullName }) => tidy(fullName)));
  const named = await namesOf(
    branch,
    earners.filter((id) => !ids.has(id)),
  );
  const missing = [...named].filter(([, name]) => !names.has(tidy(name)));
  if (missing.length === 0) return true;
  // A device that is new here has heard of the sales, and of the staff it may not have heard yet.
  const unknown = await unknownToCloud(
    branch,
    missing.map(([id]) => id),
  );
  const now = new Date().toISOString();
  for (const id of unknown) {
    const input = {
      ...branch,
      fullName: named.get(id)?.trim() || 'Recovered salon technician',
      role: 'cashier' as const,
      payrollEnabled: true,
      attendanceEnabled: false,
      salaryType: 'commission' as const,
      salaryAmount: 0,
      customDeductionsEnabled: true,
      position: 'Salon technician',
      notes: NOTE,
    };
    const technician: Employee = newEmployee(input, id, now, philippineBusinessDate());
    await writeTogether(async (together) => {
      if (!(await staffRecords.get(branch, id, together)))
        await storeEmployee(undefined, technician, together);
    });
  }
  return true;
}

const done = new Set<string>();

/** Puts back salon technicians who have earned something and whom nobody knows any more: their commissions would be nobody's. */
export async function recoverTechnicians(branch: BranchScope): Promise<void> {
  const key = `${branch.businessId}:${branch.branchId}`;
  // Only owners see everybody whom the business has.
  if (done.has(key) || (await getKorvelSession())?.role !== 'owner') return;
  done.add(key);
  if (!(await recover(branch).catch(() => false))) done.delete(key);
}
