import { DAY_MS, DAY_PARTS, dayText, type Instant, philippineBusinessDate, writtenAs } from './businessDate';

const CLOCK_PARTS = { hour: 'numeric', minute: '2-digit' } as const;

/** "Thu, Dec 24" */
export const shortDayText = writtenAs({ weekday: 'short', month: 'short', day: 'numeric' });

/** "Thu" as the reader says it: of its date, since alone it may be somebody's name. */
export const weekdayIn = (say: (text: string) => string, day: Instant): string =>
  say(shortDayText(day)).split(',')[0] ?? '';

/** All seven, Sunday first. */
export const weekdaysIn = (say: (text: string) => string): string[] =>
  Array.from({ length: 7 }, (_, day) => weekdayIn(say, `2026-02-0${day + 1}`));

/** "Thursday, December 24" */
export const weekdayAndDayText = writtenAs({ weekday: 'long', month: 'long', day: 'numeric' });

/** "December 24, 2026" */
export const longDayText = writtenAs({ ...DAY_PARTS, month: 'long' });

/** "Dec 24, 2026, 9:05 AM" */
export const wholeTimeText = writtenAs({ ...DAY_PARTS, ...CLOCK_PARTS });

/** "9:05 AM", of an instant or of "09:05". */
export const clockText = writtenAs(CLOCK_PARTS);

/** "09:05 AM", as receipts print it: their lines keep their width. */
export const receiptTimeText = writtenAs({ ...CLOCK_PARTS, hour: '2-digit' });

/** "9:05 AM–5:30 PM", with a dash for the end that is not known. */
export const clockSpanText = (from: string | undefined, to: string | undefined): string =>
  from || to ? `${clockText(from) || '—'}–${clockText(to) || '—'}` : '';

const shortDayWithYear = writtenAs({ ...DAY_PARTS, weekday: 'short' });

/** "Sat, Jan 9", of a day on which something is wanted: with its year where nobody would think of that one. */
export function comingDayText(date = ''): string {
  const time = Date.parse(`${date}T12:00:00+08:00`);
  if (Number.isNaN(time)) return '';
  const isNear = Math.abs(time - Date.now()) < 300 * DAY_MS;
  return (isNear ? shortDayText : shortDayWithYear)(date);
}

const thisYear = () => philippineBusinessDate().slice(0, 4);

/** "Dec 24"; with its year where that is another one. */
export const nearDayText = (time: Instant): string => dayText(time).replace(`, ${thisYear()}`, '');

/** "9:05 AM" of today, "Dec 24, 9:05 AM" of this year. */
export function nearTimeText(time: Instant): string {
  const isToday = philippineBusinessDate(time) === philippineBusinessDate();
  const text = isToday ? clockText(time) : wholeTimeText(time).replace(`, ${thisYear()}`, '');
  // The time stays whole where a line breaks.
  return text.replace(/ (?=[AP]M$)/, '\u00a0');
}
