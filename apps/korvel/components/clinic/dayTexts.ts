import type { Day } from '@/apps/korvel/offline/clinic/records';
import { dateFormat } from '@/platform/values/dateFormat';

const written = (options: Intl.DateTimeFormatOptions) => {
  const format = dateFormat('en-PH', { timeZone: 'Asia/Manila', ...options });
  return (day: Day) => format.format(new Date(`${day}T12:00:00+08:00`));
};

/** "Thu, Dec 24" */
export const shortDay = written({ weekday: 'short', month: 'short', day: 'numeric' });

/** "Thursday, December 24" */
export const longDay = written({ weekday: 'long', month: 'long', day: 'numeric' });
