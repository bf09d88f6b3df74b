import { philippineMinute } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { clockText, comingDayText } from '@/platform/values/timeTexts';

export const momentText = (date?: string, time?: string): string =>
  [comingDayText(date), date && clockText(time)].filter(Boolean).join(' · ');

/** "Sat, Jan 9 · 9:00 AM", wherever the device is. */
export function instantText(instant = ''): string {
  const [date, time] = philippineMinute(instant).split(' ');
  return momentText(date, time);
}

export const guestsText = (count: number): string =>
  fillText(count === 1 ? '{count} guest' : '{count} guests', { count });
