import type { Employee } from '@/apps/korvel/offline/employees/types';
import { salonCommissions } from '@/apps/korvel/offline/salon/commissionRecords';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { businessDateIn } from '@/platform/values/businessDate';

const LOOK_BACK_DAYS = 30;

/** Who can do a service, those first who did most of late: a cashier looks for a stylist, and not for the guard. */
export async function listTechnicians({ businessId, branchId }: BranchScope): Promise<Employee[]> {
  const staff = await employeeService.listEmployees(businessId, branchId);
  const ids = staff.map(({ id }) => id);
  // Counted are each one's last days: all that anybody ever earned is years long.
  const busy = await salonCommissions.select<{ employee: string; count: number }>(
    'employee, count(*) AS count',
    { businessId },
    {
      where: `employee IN (${placeholders(ids.length)}) AND day >= ? AND +branch_id = ?`,
      params: [...ids, businessDateIn(-LOOK_BACK_DAYS), branchId],
      group: 'employee',
    },
  );
  const served = new Map(busy.map(({ employee, count }) => [employee, count]));
  const countOf = ({ id }: Employee) => served.get(id) ?? 0;
  return [...staff].sort((a, b) => countOf(b) - countOf(a));
}
