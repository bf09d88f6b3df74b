import { attendanceEntries } from '@/apps/korvel/offline/attendance/attendanceEntryRecords';
import { asOnFile, employeeById, loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { mayBeSelf } from '@/apps/korvel/offline/employees/employeeRules';
import { leaveRequests, leaveTypes } from '@/apps/korvel/offline/employees/hrRecords';
import { storeEmployee } from '@/apps/korvel/offline/employees/storeEmployee';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { isComing } from '@/apps/korvel/offline/sync/syncCursors';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { leaveOn, openDaysOf } from './leaveReview';
import { businessTime } from './trustedClock';

/** Among the notes of the device's file: a restored backup has its own. */
const DONE = 'earlier leave';

/**
 * Earlier versions worked approved leave out whenever somebody looked, and kept the credit beside the wages. Both are brought to where
 * the hours lie, once: by an update nobody has a day more or less, and no pay of before comes to something else.
 */
export async function keepEarlierLeave(businessId: string): Promise<void> {
  const session = await whoMay('payroll.edit');
  if (session?.businessId !== businessId || session.atMost) return;
  const time = await businessTime({ isForPay: true });
  // The cloud takes from nobody but an owner what they say of themselves.
  const teller = await asOnFile(session);
  const mayTell = (employee: Employee) => session.role === 'owner' || !mayBeSelf(teller, employee);
  const staff = (await loadEmployeeCache()).employees.filter((one) => one.businessId === businessId);
  // On a device that has just joined there is nothing to keep yet.
  if (staff.length === 0 || (await isComing('wages', businessId))) return;
  const earlier = staff.filter((one) => !one.paidLeave && one.paidLeaveBalance !== undefined);
  await writeTogether(async (together) => {
    const done = await together.sql.first('SELECT name FROM layouts WHERE name = ?', [DONE]);
    const requests = done ? [] : await leaveRequests.find({ businessId }, {}, together);
    for (const request of requests.filter(({ status }) => status === 'approved')) {
      const employee = await employeeById(request.employeeId, together);
      if (!employee || !mayTell(employee)) continue;
      const isPaid = (await leaveTypes.get({ businessId }, request.leaveTypeId, together))?.paid === true;
      const granted = { request, employee, session, time };
      const days = await openDaysOf(granted, together);
      // These days took nothing off the credit: they are dated before the moment at which its rest was noted.
      const { at } = employee.paidLeave ?? {};
      const before = at && { at: new Date(Date.parse(at) - 1).toISOString() };
      const entries = days.map((day) => ({ ...leaveOn(granted, day, isPaid), ...before }));
      await attendanceEntries.save(entries, together);
    }
    for (const { id } of earlier) {
      const employee = await employeeById(id, together);
      if (!employee || employee.paidLeave || !mayTell(employee)) continue;
      const kept = { ...employee, updatedAt: new Date(time.now).toISOString() };
      await storeEmployee({ ...employee, paidLeaveBalance: undefined }, kept, together);
    }
    if (!done) await together.sql.run('INSERT INTO layouts VALUES (?, ?)', [DONE, 'kept']);
  });
}
