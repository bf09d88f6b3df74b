import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { newEmployee } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import { storeEmployee } from '@/apps/korvel/offline/employees/storeEmployee';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { openCloud } from '@/platform/cloud/openCloud';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const NOTE =
  'Recovered automatically from a completed Brelis transaction after employee-cache reconciliation.';
/** Who did services in the last paydays has to be paid for them. */
const LOOK_BACK_MS = 90 * 24 * 60 * 60 * 1000;

const tidy = (name: string | undefined) => (name ?? '').trim().toLowerCase();

/** Of those, the ones that nobody knows; rejects when that cannot be said now. */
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

async function recover(branch: BranchScope): Promise<void> {
  const since = new Date(Date.now() - LOOK_BACK_MS).toISOString();
  // Thousands of sales name a handful of people: the sales themselves stay in the file.
  const assignments = await readRows<{ id: string; name: string | null }>(
    `SELECT json_extract(technician.value, '$.employeeId') AS id,
       json_extract(technician.value, '$.employeeName') AS name, max(sale.created_at)
     FROM ${salesLedger.name} sale, json_each(sale.value, '$.items') item,
       json_each(item.value, '$.technicianAssignments') technician
     WHERE sale.business_id = ? AND sale.branch_id = ? AND sale.created_at > ?
       AND sale.value LIKE '%"technicianAssignments"%'
     GROUP BY 1`,
    [branch.businessId, branch.branchId, since],
  );
  const named = new Map(assignments.map(({ id, name }) => [id, name ?? '']));
  if (named.size === 0) return;
  // Also those who were deleted: no sale brings them back.
  const staff = (await loadEmployeeCache()).employees.filter(
    ({ businessId }) => businessId === branch.businessId,
  );
  const ids = new Set(staff.map(({ id }) => id));
  const names = new Set(staff.map(({ fullName }) => tidy(fullName)));
  const missing = [...named].filter(([id, name]) => id && !ids.has(id) && !names.has(tidy(name)));
  if (missing.length === 0) return;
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
}

const done = new Set<string>();

/** Puts back salon technicians whom sales name and nobody knows any more: their commissions would be nobody's. */
export async function recoverTechnicians(branch: BranchScope): Promise<void> {
  const key = `${branch.businessId}:${branch.branchId}`;
  // Only owners see everybody whom the business has.
  if (done.has(key) || (await getKorvelSession())?.role !== 'owner') return;
  done.add(key);
  await recover(branch).catch(() => done.delete(key));
}
