import { DAY_PARTS, philippineMinute, writtenAs } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { clockText, shortDayText } from '@/platform/values/timeTexts';

const dayWithYear = writtenAs({ ...DAY_PARTS, weekday: 'short' });

/** "Sat, Jan 9": the year where it is another than this one's next twelve months would say. */
export function eventDayText(date = ''): string {
  const time = Date.parse(`${date}T12:00:00+08:00`);
  if (Number.isNaN(time)) return '';
  const isNear = Math.abs(time - Date.now()) < 300 * 24 * 60 * 60 * 1000;
  return (isNear ? shortDayText : dayWithYear)(date);
}

export const momentText = (date?: string, time?: string): string =>
  [eventDayText(date), date && clockText(time)].filter(Boolean).join(' · ');

/** "Sat, Jan 9 · 9:00 AM", wherever the device is. */
export function instantText(instant = ''): string {
  const [date, time] = philippineMinute(instant).split(' ');
  return momentText(date, time);
}

export const guestsText = (count: number): string =>
  fillText(count === 1 ? '{count} guest' : '{count} guests', { count });
