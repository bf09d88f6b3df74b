import type { AttendanceDay, AttendanceStatus, DayChanges } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { minutesOf, timeAt } from './attendanceRules';
import { attendanceService, isKnownAhead } from './attendanceService';

const LATE_BY_MINUTES = 15;

/** The times that a status stands for, where nobody has clocked others. */
export function changesFor(
  status: AttendanceStatus,
  day: AttendanceDay | undefined,
  { shiftStart, shiftEnd }: Pick<Employee, 'shiftStart' | 'shiftEnd'>,
): DayChanges {
  if (!['present', 'overtime', 'late'].includes(status)) return { status, timeIn: null, timeOut: null };
  const start = shiftStart || '08:00';
  const late = timeAt((minutesOf(start) ?? 0) + LATE_BY_MINUTES);
  const wasOnTime = day?.status !== 'late';
  return {
    status,
    timeIn: status === 'late' && wasOnTime ? late : (day?.timeIn ?? start),
    timeOut: day?.timeOut ?? (shiftEnd || '17:00'),
  };
}

export interface DaysToMark {
  branch: BranchScope;
  employee: Employee;
  dates: readonly string[];
  /** The days as they are now, by date. */
  days: ReadonlyMap<string, AttendanceDay>;
  status: AttendanceStatus;
  notes?: string;
  ownerPin?: string;
}

/** The same for several days, the earliest first. Answers how many became unpaid, since no paid leave was left for them. */
export async function markDays({
  branch,
  employee,
  dates,
  days,
  status,
  notes,
  ownerPin,
}: DaysToMark): Promise<number> {
  const today = philippineBusinessDate();
  if (!isKnownAhead(status) && dates.some((date) => date > today)) {
    throw new UserActionError(
      'Present, absent, and late can only be applied to today or past dates. Remove future dates or choose leave, half day, or overtime.',
    );
  }
  const saved = await attendanceService.editDays(
    { branch, employee, notes, ownerPin },
    [...dates].sort().map((date) => {
      const seen = days.get(date);
      return { date, changes: changesFor(status, seen, employee), seen: seen ?? {} };
    }),
  );
  return status === 'paid_leave' ? saved.filter((day) => day?.status === 'unpaid_leave').length : 0;
}
