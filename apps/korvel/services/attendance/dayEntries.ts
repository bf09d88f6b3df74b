/*
 * Turns what somebody does at the clock into attendance entries and stores them. A day is not
 * stored here: it is worked out from its entries, so a correction is one more entry beside the
 * older ones. Callers build an entry first and then hand it over for saving, which also writes the
 * audit record. The same `together` is passed to each read and write, so that they belong to one
 * piece of work.
 */
import { attendanceEntries } from '@/apps/korvel/offline/attendance/attendanceEntryRecords';
import type { AttendanceDay, AttendanceEntry } from '@/apps/korvel/offline/attendance/types';
import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { dayText } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import { attendanceDayOf, fittingShift } from './attendanceRules';
import type { BusinessTime } from './trustedClock';

/**
 * Two dates give the placeholders `?,?`, and the parameters must keep that order: the employee
 * first, then the dates.
 */
export const entriesOf = (
  { businessId, branchId }: BranchScope,
  employeeId: string,
  dates: readonly string[],
  together?: Together,
) =>
  attendanceEntries.find(
    // Only this branch's entries: somebody who helps out in a second branch clocks in there anew.
    { businessId, branchId },
    {
      where: `employee = ? AND date IN (${dates.map(() => '?').join()})`,
      params: [employeeId, ...dates],
    },
    together,
  );

export type Entered = Pick<AttendanceEntry, 'date' | 'action' | 'attendanceType'> & Partial<AttendanceEntry>;

/**
 * Only builds the entry; storing it is up to the caller. What was entered is spread last and so
 * overrides any default, including `at`, for instance with a time from afterAll. A key passed as
 * undefined would wipe out its default too.
 */
export const newEntry = (
  branch: BranchScope,
  employee: Employee,
  { userId, firstName, email, role }: KorvelSession,
  { now, isDoubtful }: BusinessTime,
  entered: Entered,
  /** The day as it was before. */
  day?: AttendanceDay,
): AttendanceEntry => {
  const at = new Date(now).toISOString();
  // `at` comes from the business time, while deviceTime keeps what the device itself showed. The
  // shift is fitted to a newly entered time in before the one already on the day.
  return {
    id: newUuid(),
    businessId: branch.businessId,
    branchId: branch.branchId,
    employeeId: employee.id,
    employeeName: employee.fullName,
    at,
    ...fittingShift(employee, day, entered.changes?.timeIn ?? day?.timeIn),
    deviceTime: new Date().toISOString(),
    ...(isDoubtful && { isDoubtful }),
    actorId: userId,
    actorName: firstName || email || role.replaceAll('_', ' '),
    createdAt: at,
    updatedAt: at,
    ...entered,
  };
};

/** A correction holds over all that was there by then, also in the same moment; the cloud believes no time beyond a minute ahead. */
export function afterAll(known: readonly AttendanceEntry[], now: number): string {
  // Entries a minute or more ahead are ignored, as are unreadable times, because NaN fails the
  // comparison.
  const times = known.map(({ at }) => Date.parse(at)).filter((at) => at < now + 60_000);
  // With now at 10:00:00.000 and a known entry at 10:00:30.000, the result is 10:00:30.001.
  // Without known entries it is simply now.
  return new Date(Math.max(now, ...times.map((at) => at + 1))).toISOString();
}

export async function tell(
  entry: AttendanceEntry,
  before: AttendanceDay | undefined,
  after: AttendanceDay | undefined,
  together: Together,
) {
  // A day that does not exist stays undefined, so the first entry of a day is audited without a
  // state before it.
  const hoursOf = (day: AttendanceDay | undefined) =>
    day && { status: day.status, timeIn: day.timeIn, timeOut: day.timeOut, breaks: day.breaks.length };
  await mutationAuditService.record(
    {
      eventType: `attendance.${entry.action}`,
      module: 'Attendance',
      action: entry.action.replaceAll('_', ' '),
      summary: `${entry.employeeName}: ${entry.action.replaceAll('_', ' ')} on ${dayText(entry.date)}`,
      businessId: entry.businessId,
      branchId: entry.branchId,
      entityType: 'attendance',
      entityId: `${entry.employeeId}:${entry.date}`,
      relatedRoute: '/korvel/attendance',
      actor: { id: entry.actorId, name: entry.actorName },
      source: 'local_offline',
      outcome: 'success',
      priority: entry.action === 'edited' ? 'critical' : 'important',
      before: hoursOf(before),
      after: hoursOf(after),
    },
    together,
  );
}

/**
 * At least one entry is required, since storeDay reads the first without checking.
 */
export type Entries = [AttendanceEntry, ...AttendanceEntry[]];

/** Stores entries of one day. */
export async function storeDay(
  branch: BranchScope,
  made: Entries,
  together: Together,
): Promise<AttendanceDay | undefined> {
  // The first entry names the employee and date for the whole batch, so all of them must share
  // both.
  const [{ employeeId, date }] = made;
  // Has to be read before saving: otherwise the new entries would count as known, and the audit
  // would show the same day before and after.
  const known = await entriesOf(branch, employeeId, [date], together);
  const saved = await attendanceEntries.save(made, together);
  const day = attendanceDayOf([...known, ...saved]);
  // One audit record per call, named after the first entry, though the day after it reflects the
  // whole batch.
  await tell(made[0], attendanceDayOf(known), day, together);
  return day;
}

/** Whether a day of paid leave is left to them. Nobody keeps an account of an owner who is on no file. */
export async function hasPaidLeave(employeeId: string, together: Together): Promise<boolean> {
  const employee = await employeeById(employeeId, together);
  // A missing balance counts as zero, and half a day is not enough.
  return !employee || (employee.paidLeaveBalance ?? 0) >= 1;
}
