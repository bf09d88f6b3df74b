/*
 * Fills a branch that has no employees with thirty people, five weeks of attendance, a few app
 * PINs and some leave requests. Each person and each past day follows from an index and a date
 * through a small hash, so the same date gives the same day again. People and hours are built in
 * memory first and then stored together; PINs and leave come after, as they refer to employees by
 * id.
 */
import { attendanceEntries } from '@/apps/korvel/offline/attendance/attendanceEntryRecords';
import type { AttendanceEntry, DayChanges } from '@/apps/korvel/offline/attendance/types';
import { newEmployee } from '@/apps/korvel/offline/employees/employeeRules';
import { storeEmployee } from '@/apps/korvel/offline/employees/storeEmployee';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { clockTimeOf } from '@/apps/korvel/services/attendance/attendanceRules';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { hrService } from '@/apps/korvel/services/employees/hrService';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

/**
 * Today counts as one of them, so the oldest day lies 34 days back.
 */
const DAYS = 35;
const FIRST = ['Maria Cristina', 'Jun-jun', 'Rosalie', 'Boyet', 'Marites', 'Ernesto Jr.', 'Lorna', 'Dindo'];
const LAST = ['Dela Cruz', 'Villanueva', 'Peñaflor', 'Santos'];
const POSITIONS = ['Cashier', 'Bagger', 'Stockman', 'Cook', 'Delivery rider'];
const PEOPLE = 30;
/** So many of them may use the app, and have a PIN. */
const WITH_PIN = 6;
const PIN = '1357';

/**
 * The last name changes after each round of eight first names: index 9 gives the second first name
 * with the second last name. Eight times four makes 32 pairs, enough for thirty people without a
 * repeat; a PEOPLE above 32 would bring the same names again.
 */
const personOf = (index: number) =>
  `${FIRST[index % FIRST.length]} ${LAST[Math.floor(index / FIRST.length) % LAST.length]}`;

/** The same made-up day whenever it is looked at. */
function chance(index: number, date: string): number {
  // A rolling hash over the letters of the date. The remainder by 9973 keeps the sum small at each
  // step, and the last one brings it to 0 to 99, which dayOf reads like a percentage.
  let sum = index * 7919 + 17;
  for (const letter of date) sum = (sum * 31 + letter.charCodeAt(0)) % 9973;
  return sum % 100;
}

/**
 * Turns one roll of the dice into the entries of one person's day: none, a single edit, an
 * arrival, or an arrival and a departure.
 */
function dayOf(employee: Employee, index: number, date: string, isToday: boolean): AttendanceEntry[] {
  const dice = chance(index, date);
  // Read as UTC on both sides, so that the time zone of the device can't move the date to another
  // weekday. Sundays are free, and today only the first twelve people have come.
  const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
  if (weekday === 0 || (isToday && index > 11)) return [];
  const entry = (action: AttendanceEntry['action'], time: string, changes?: DayChanges): AttendanceEntry => {
    // The clock times are Philippine time: 08:30 is stored as 00:30 UTC of the same date.
    const at = new Date(`${date}T${time}:00+08:00`).toISOString();
    const { businessId, branchId, id: employeeId, fullName: employeeName, shiftStart, shiftEnd } = employee;
    // Unique as long as a person has at most one entry of each action on a day.
    const id = `look-${index}-${date}-${action}`;
    const who = { businessId, branchId, employeeId, employeeName, shiftStart, shiftEnd };
    const attendanceType = index % 3 ? 'manual' : 'scanned';
    const arrivedLate = dice === 30 || undefined;
    return {
      ...who,
      id,
      date,
      action,
      at,
      changes,
      attendanceType,
      arrivedLate,
      createdAt: at,
      updatedAt: at,
    };
  };
  // Rolls 0 and 1 are paid leave, 2 to 4 an absence. Such a day has this one entry and no arrival.
  if (dice < 5) return [entry('edited', '08:30', { status: dice < 2 ? 'paid_leave' : 'absent' })];
  // Today's arrival lies 10 minutes plus the roll before now, so it is never in the future. Rolls
  // below 5 are gone by here, which leaves 15 to 109 minutes.
  const hasCome = clockTimeOf(Date.now() - (10 + dice) * 60_000);
  const minute = String(dice % 60).padStart(2, '0');
  if (isToday) return [entry('checked_in', hasCome)];
  // Rolls 5 to 17 arrive from 08:05 to 08:17, after the shift has begun; higher ones arrive in the
  // hour before it. A roll of 75 gives minute 15 and so 07:15.
  const came = entry('checked_in', dice < 18 ? `08:${minute}` : `07:${minute}`);
  // A day where the departure was never recorded.
  if (dice === 40) return [came];
  // Rolls from 93 up leave early, from 15:33 to 15:39. The others leave after 17:00, at the same
  // minute they arrived.
  return [came, entry('checked_out', `${dice > 92 ? 15 : 17}:${minute}`)];
}

/** Thirty people and their hours of a month, so that the sheets of a large shop can be looked at. */
export async function staffSome(branch: BranchScope): Promise<void> {
  const { businessId, branchId } = branch;
  if ((await employeeService.listAllEmployees(businessId, branchId)).length > 0) return;
  const today = philippineBusinessDate();
  const now = new Date().toISOString();
  // Only index 3 is a manager. Daily pay goes round 560, 600, 640 and 680, and the first six
  // people get app access, the same six that receive a PIN below.
  const people = Array.from({ length: PEOPLE }, (_, index): Employee => {
    const input = {
      ...branch,
      fullName: personOf(index),
      role: index === 3 ? ('branch_sales_manager' as const) : ('cashier' as const),
      position: POSITIONS[index % POSITIONS.length],
      phone: `0917 555 ${String(1000 + index * 37)}`,
      appRoleEnabled: index < WITH_PIN,
      shiftStart: '08:00',
      shiftEnd: '17:00',
      payrollEnabled: true,
      salaryType: 'daily_rate' as const,
      salaryAmount: 560 + (index % 4) * 40,
      hireDate: '2025-03-03',
    };
    return newEmployee(input, `look-employee-${index}`, now, today);
  });
  // dayOf gives a list for each day, so flat joins a person's days and flatMap joins the people.
  const hours = people.flatMap((employee, index) =>
    Array.from({ length: DAYS }, (_, back) =>
      dayOf(employee, index, businessDateIn(-back), back === 0),
    ).flat(),
  );
  // Employees and hours are written with the same handle, so that they belong to one write.
  await writeTogether(async (together) => {
    for (const employee of people) await storeEmployee(undefined, employee, together);
    await attendanceEntries.save(hours, together);
  });
  // Runs after the write, since the employee has to be stored before a PIN can be set by id.
  for (const { id } of people.slice(0, WITH_PIN)) await employeeService.resetAppPin(id, PIN);
  const sick = await hrService.saveLeaveType({
    businessId,
    name: 'Sick leave',
    paid: true,
    annualAllowance: 5,
    active: true,
  });
  // Requests for the people at index 0, 2 and 4, all of them in the days ahead. Index 2 asks from
  // day 3 to day 5, and days is 3 because both ends count.
  for (const [index, reason] of ['Lagnat', 'Binyag ng pamangkin sa Batangas', 'Check-up'].entries()) {
    const employeeId = `look-employee-${index * 2}`;
    const [fromDate, toDate] = [index + 1, index + 1 + index].map((days) => businessDateIn(days)) as [
      string,
      string,
    ];
    await hrService.requestLeave({
      ...branch,
      employeeId,
      leaveTypeId: sick.id,
      fromDate,
      toDate,
      days: index + 1,
      reason,
    });
  }
}
