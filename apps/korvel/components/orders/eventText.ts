import { philippineMinute } from '@/platform/values/businessDate';
import { dateFormat } from '@/platform/values/dateFormat';
import { clockText } from '@/platform/values/timeTexts';

const day = dateFormat('en-PH', {
  timeZone: 'Asia/Manila',
  weekday: 'short',
  month: 'short',
  day: 'numeric',
});
const dayWithYear = dateFormat('en-PH', {
  timeZone: 'Asia/Manila',
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  year: 'numeric',
});
/** "Sat, Jan 9": the year where it is another than this one's next twelve months would say. */
export function eventDayText(date = ''): string {
  const time = Date.parse(`${date}T12:00:00+08:00`);
  if (Number.isNaN(time)) return '';
  const isNear = Math.abs(time - Date.now()) < 300 * 24 * 60 * 60 * 1000;
  return (isNear ? day : dayWithYear).format(time);
}

export const momentText = (date?: string, time?: string): string =>
  [eventDayText(date), date && clockText(time)].filter(Boolean).join(' · ');

/** "Sat, Jan 9 · 9:00 AM", wherever the device is. */
export function instantText(instant = ''): string {
  const [date, time] = philippineMinute(instant).split(' ');
  return momentText(date, time);
}
