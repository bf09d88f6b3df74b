import type { AttendanceDay } from '@/apps/korvel/offline/attendance/records';
import { employeesOf } from '@/apps/korvel/offline/employees/employeeCache';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { hrService } from '@/apps/korvel/services/employees/hrService';
import { datesBetween, worksOn } from './weekSheet';

/** Approved leave is nobody's absence: its workdays stand among the hours until somebody clocks or corrects them. */
export async function leaveDays(
  { businessId, branchId }: BranchScope,
  from: string,
  to: string,
): Promise<AttendanceDay[]> {
  const leaves = await hrService.listApprovedLeave(businessId, from, to);
  if (leaves.length === 0) return [];
  const people = new Map((await employeesOf(businessId, branchId)).map((person) => [person.id, person]));
  const days = leaves.flatMap(({ employeeId, fromDate, toDate, paid, reason }) => {
    const employee = people.get(employeeId);
    if (!employee) return [];
    const [first = from, last = to] = [[from, fromDate].sort()[1], [to, toDate].sort()[0]];
    return datesBetween(first, last)
      .filter((date) => worksOn(employee, date))
      .map(
        (date): AttendanceDay => ({
          id: `${employeeId}:${date}`,
          businessId,
          branchId,
          employeeId,
          employeeName: employee.fullName,
          date,
          status: paid ? 'paid_leave' : 'unpaid_leave',
          breaks: [],
          notes: reason,
          review: [],
          history: [],
        }),
      );
  });
  // Asked for by the one and entered by the other, a day off is still one day's pay.
  return [...new Map(days.map((day) => [day.id, day])).values()];
}
