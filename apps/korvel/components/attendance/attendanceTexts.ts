import { WEEKDAYS } from '@/apps/korvel/components/employees/staffTexts';
import type { AttendanceDay, AttendanceStatus, ReviewReason } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { STATUS_LABELS, workedMinutes } from '@/apps/korvel/services/attendance/attendanceRules';
import { clockSpanText, clockText } from '@/platform/values/timeTexts';

type Say = (text: string) => string;

export const ATTENDANCE_STATUS_META: Readonly<
  Record<AttendanceStatus, { label: string; color: string; soft: string }>
> = {
  present: { label: STATUS_LABELS.present, color: '#2F7D79', soft: '#E6F5F3' },
  late: { label: STATUS_LABELS.late, color: '#C0392B', soft: '#FDECEA' },
  absent: { label: STATUS_LABELS.absent, color: '#B91C1C', soft: '#FEECEC' },
  half_day: { label: STATUS_LABELS.half_day, color: '#4A6B8A', soft: '#EEF3F8' },
  paid_leave: { label: STATUS_LABELS.paid_leave, color: '#7C3AED', soft: '#F3EEFF' },
  unpaid_leave: { label: STATUS_LABELS.unpaid_leave, color: '#B45F00', soft: '#FEF3E6' },
  overtime: { label: STATUS_LABELS.overtime, color: '#2563EB', soft: '#EAF1FF' },
};

/** The colours of a day's sums and of the dots in a month: told apart at a glance. */
export const DAY_ACCENTS = {
  present: { color: '#0B7A43', soft: '#E8FBEF' },
  late: { color: '#9A5200', soft: '#FEF6E0' },
  absent: { color: '#B91C1C', soft: '#FEECEC' },
  onLeave: { color: '#2563EB', soft: '#EAF1FF' },
  total: { color: '#7C3AED', soft: '#F1EBFE' },
};

export function accentOf(status: AttendanceStatus) {
  if (status === 'late' || status === 'absent') return DAY_ACCENTS[status];
  return status.endsWith('_leave') ? DAY_ACCENTS.onLeave : DAY_ACCENTS.present;
}

export const REVIEW_TEXTS: Readonly<Record<ReviewReason, string>> = {
  clock: "This device's clock was wrong.",
  location: 'Device location could not be verified. This attendance requires manager review.',
  no_place: 'The branch location is not configured. This offline attendance requires manager review.',
  arrived_late: 'Entered while the till was offline: only the till says when.',
  clocked_in_twice: 'Clocked in twice, on two devices. Was the second one a time out?',
  no_time_out: 'Nobody clocked out: no hours are counted until you enter the time out.',
};

/** "8:05 AM", or "—" where nobody has clocked. */
export const clockedText = (time: string | undefined): string => clockText(time) || '—';

/** "8h 05m" */
export const hoursText = (minutes: number): string =>
  `${Math.floor(minutes / 60)}h ${String(minutes % 60).padStart(2, '0')}m`;

export const workedText = (day: AttendanceDay): string =>
  day.timeIn && day.timeOut ? hoursText(workedMinutes(day)) : '—';

/** "8:00 AM–5:00 PM · M, Tu, W, Th, F, Sa" */
export function shiftText({ shiftStart, shiftEnd, workingWeekdays = [] }: Employee, say: Say): string {
  const days = WEEKDAYS.filter(({ day }) => workingWeekdays.includes(day));
  return [
    shiftStart && shiftEnd ? clockSpanText(shiftStart, shiftEnd) : say('Shift TBD'),
    days.map(({ short }) => say(short)).join(', ') || say('Workdays TBD'),
  ].join(' · ');
}
