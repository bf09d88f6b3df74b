import type { AttendanceDay, AttendanceStatus } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { dayAfter } from '@/platform/values/businessDate';
import { clockSpanText } from '@/platform/values/timeTexts';
import { workedMinutes } from './attendanceRules';

export function datesBetween(from: string, to: string): string[] {
  const dates: string[] = [];
  for (let date = from; date <= to; date = dayAfter(date, 1)) dates.push(date);
  return dates;
}

/** 0 is Sunday. */
const weekdayOf = (date: string): number => new Date(`${date}T00:00:00Z`).getUTCDay();

/** The Monday of a date's week. */
export const weekOf = (date: string): string => dayAfter(date, -((weekdayOf(date) + 6) % 7));

export type Workdays = Pick<Employee, 'workingWeekdays' | 'workdaysBefore'>;

/** What somebody works of whom nobody has said it. */
const EVERY_DAY_BUT_SUNDAY = [1, 2, 3, 4, 5, 6];

/** Answers whether it is a workday of theirs, by what held then: for the attendance, for leave and for pay. */
export function worksOn({ workingWeekdays = [], workdaysBefore = [] }: Workdays, date: string): boolean {
  const told = workdaysBefore.find(({ until }) => date < until)?.days ?? workingWeekdays;
  return (told.length ? told : EVERY_DAY_BUT_SUNDAY).includes(weekdayOf(date));
}

export interface SheetRow {
  id: string;
  employeeName: string;
  /** The days by their date. */
  days: ReadonlyMap<string, AttendanceDay>;
  worked: number;
}

/** One line an employee, by name; also for those who have worked on none of these days. */
export function sheetOf(
  days: readonly AttendanceDay[],
  people: ReadonlyArray<{ id: string; fullName: string }>,
): SheetRow[] {
  const names = new Map(people.map(({ id, fullName }) => [id, fullName]));
  for (const { employeeId, employeeName } of days) {
    if (!names.has(employeeId)) names.set(employeeId, employeeName);
  }
  return [...names]
    .map(([id, employeeName]) => {
      const own = days.filter(({ employeeId }) => employeeId === id);
      return {
        id,
        employeeName,
        days: new Map(own.map((day) => [day.date, day])),
        worked: own.reduce((sum, day) => sum + workedMinutes(day), 0),
      };
    })
    .sort((a, b) => a.employeeName.localeCompare(b.employeeName));
}

/** The text of a day in the sheet: its hours, or why there are none. */
export function dayCell(
  day: AttendanceDay | undefined,
  status: AttendanceStatus | undefined,
  labelOf: (status: AttendanceStatus) => string,
) {
  if (day?.timeIn) return clockSpanText(day.timeIn, day.timeOut);
  return status ? labelOf(status) : '';
}
