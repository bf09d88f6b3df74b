/** A point in time as a date, as milliseconds since 1970 or as date-time text. */
export type Instant = Date | number | string;

const PHILIPPINE_OFFSET_MS = 8 * 60 * 60 * 1000;
const DAY_MS = 24 * 60 * 60 * 1000;

const millisecondsOf = (instant: Instant): number =>
  typeof instant === 'number' ? instant : new Date(instant).getTime();

/**
 * The calendar date in the Philippines, "YYYY-MM-DD", whatever the device's own time zone; empty text when the
 * instant does not read as a time.
 */
export function philippineBusinessDate(instant: Instant = Date.now()): string {
  const shifted = new Date(millisecondsOf(instant) + PHILIPPINE_OFFSET_MS);
  return Number.isNaN(shifted.getTime()) ? '' : shifted.toISOString().slice(0, 10);
}

/** So many days from today; before it where there are fewer than none. */
export const businessDateIn = (days: number): string => philippineBusinessDate(Date.now() + days * DAY_MS);

export const isOnPhilippineBusinessDate = (instant: Instant | undefined, businessDate: string): boolean =>
  philippineBusinessDate(instant) === businessDate;
