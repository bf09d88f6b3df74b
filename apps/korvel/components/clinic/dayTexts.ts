import type { Day } from '@/apps/korvel/offline/clinic/records';

const written = (options: Intl.DateTimeFormatOptions) => {
  const format = new Intl.DateTimeFormat('en-PH', { timeZone: 'Asia/Manila', ...options });
  return (day: Day) => format.format(new Date(`${day}T12:00:00+08:00`));
};

/** "Thu, Dec 24" */
export const shortDay = written({ weekday: 'short', month: 'short', day: 'numeric' });
/** "Thursday, December 24" */
export const longDay = written({ weekday: 'long', month: 'long', day: 'numeric' });
/** "December 2026" */
export const monthOf = written({ month: 'long', year: 'numeric' });

export const dayAfter = (day: Day, days: number): Day =>
  new Date(Date.parse(`${day}T12:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10);

/** So many months later, on its first day. */
export const monthAfter = (day: Day, months: number): Day => {
  const [year = 0, month = 1] = day.split('-').map(Number);
  return new Date(Date.UTC(year, month - 1 + months, 1)).toISOString().slice(0, 10);
};
