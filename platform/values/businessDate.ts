import { dateFormat } from './dateFormat';

/** A point in time as a date, as milliseconds since 1970 or as date-time text. */
export type Instant = Date | number | string;

const PHILIPPINE_OFFSET_MS = 8 * 60 * 60 * 1000;
export const DAY_MS = 24 * 60 * 60 * 1000;

const millisecondsOf = (instant: Instant): number =>
  typeof instant === 'number' ? instant : new Date(instant).getTime();

/**
 * Answers a time as clocks in the Philippines show it, whatever the device's own time zone; empty when it
 * does not read as a time.
 */
function philippineTime(instant: Instant): string {
  const shifted = new Date(millisecondsOf(instant) + PHILIPPINE_OFFSET_MS);
  return Number.isNaN(shifted.getTime()) ? '' : shifted.toISOString();
}

/** The calendar date, "YYYY-MM-DD". */
export const philippineBusinessDate = (instant: Instant = Date.now()): string =>
  philippineTime(instant).slice(0, 10);

/** "YYYY-MM-DD HH:MM" */
export const philippineMinute = (instant: Instant): string =>
  philippineTime(instant).slice(0, 16).replace('T', ' ');

/** The moment at which a day "YYYY-MM-DD" begins, or that many days later. */
export const startOfBusinessDay = (day: string, later = 0): string =>
  new Date(Date.parse(`${day}T00:00:00+08:00`) + later * DAY_MS).toISOString();

/** The day that lies so many days after another "YYYY-MM-DD", or before it. */
export const dayAfter = (day: string, days: number): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

/** How many days it is from one "YYYY-MM-DD" to a later one. */
export const daysFrom = (day: string, until: string): number =>
  Math.round((Date.parse(until) - Date.parse(day)) / DAY_MS);

/** The day that lies as far from another as before, now that this has moved. Where one of them is missing, it stays. */
export function movedAlong(day: string, from: string, to: string): string {
  const days = daysFrom(from, to);
  return day === '' || Number.isNaN(days) ? day : dayAfter(day, days);
}

/** So many days from today; before it where there are fewer than none. */
export const businessDateIn = (days: number): string => philippineBusinessDate(Date.now() + days * DAY_MS);

export const isOnPhilippineBusinessDate = (instant: Instant | undefined, businessDate: string): boolean =>
  philippineBusinessDate(instant) === businessDate;

/**
 * The instant that a text means: noon of a day "YYYY-MM-DD", and a time "HH:MM" on any day. An instant
 * without a zone is one of Manila.
 */
function instantIn(time: Instant): number {
  if (typeof time !== 'string') return millisecondsOf(time);
  if (/^\d{2}:\d{2}$/.test(time)) return Date.parse(`2000-01-01T${time}:00+08:00`);
  if (/^\d{4}-\d{2}-\d{2}$/.test(time)) return Date.parse(`${time}T12:00:00+08:00`);
  const [, zone] = /^\d{4}-\d{2}-\d{2}T[\d:.]+(.*)$/.exec(time) ?? [];
  return zone === undefined ? Number.NaN : Date.parse(time + (zone ? '' : '+08:00'));
}

/** A form in which people in the Philippines read days and times, wherever the device is. What is none stays as it stands. */
export function writtenAs(options: Intl.DateTimeFormatOptions): (time: Instant | undefined) => string {
  const form = dateFormat('en-PH', { timeZone: 'Asia/Manila', ...options });
  return (time = '') => {
    const instant = instantIn(time);
    if (Number.isNaN(instant)) return String(time);
    // Some devices write "am", or a space of their own before it.
    return form.format(instant).replace(/\s([ap]m)\b/i, (_, half) => ` ${half.toUpperCase()}`);
  };
}

/** The parts of a date, and not the newer names of whole styles: each engine knows them. */
export const DAY_PARTS = { month: 'short', day: 'numeric', year: 'numeric' } as const;

/** "Dec 24, 2026" */
export const dayText = writtenAs(DAY_PARTS);
