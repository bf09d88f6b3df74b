import { dateFormat } from '@/platform/values/dateFormat';
import { parseDateOnly } from '@/ui/forms/calendarDates';

const peso = new Intl.NumberFormat('en-PH', {
  style: 'currency',
  currency: 'PHP',
  minimumFractionDigits: 0,
  maximumFractionDigits: 0,
});
const monthAndDay = dateFormat('en-PH', { month: 'short', day: 'numeric' });

/** Whole pesos: "₱1,250". */
export function money(amount: number): string {
  return peso.format(amount);
}

export function percent(value: number): string {
  return `${Math.round(value) || 0}%`;
}

/** "Jun 5", without the year. */
export function shortDate(value: string | number): string {
  // A date without a time is a day of the calendar, wherever the device is.
  const day = typeof value === 'string' ? parseDateOnly(value) : null;
  return monthAndDay.format(day ?? new Date(value));
}
