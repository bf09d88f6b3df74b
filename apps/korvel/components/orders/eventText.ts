import { philippineMinute } from '@/platform/values/businessDate';
import { dateFormat } from '@/platform/values/dateFormat';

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
const clock = dateFormat('en-PH', {
  timeZone: 'Asia/Manila',
  hour: 'numeric',
  minute: '2-digit',
});

/** "Sat, Jan 9": the year where it is another than this one's next twelve months would say. */
export function eventDayText(date = ''): string {
  const time = Date.parse(`${date}T12:00:00+08:00`);
  if (Number.isNaN(time)) return '';
  const isNear = Math.abs(time - Date.now()) < 300 * 24 * 60 * 60 * 1000;
  return (isNear ? day : dayWithYear).format(time);
}

/** "12:00 PM" */
export function clockText(time = ''): string {
  const instant = Date.parse(`2000-01-01T${time}:00+08:00`);
  return Number.isNaN(instant) ? '' : clock.format(instant).toUpperCase();
}

export const momentText = (date?: string, time?: string): string =>
  [eventDayText(date), date && clockText(time)].filter(Boolean).join(' · ');

/** "Sat, Jan 9 · 9:00 AM", wherever the device is. */
export function instantText(instant = ''): string {
  const [date, time] = philippineMinute(instant).split(' ');
  return momentText(date, time);
}
