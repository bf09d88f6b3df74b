import { philippineBusinessDate } from '@/platform/values/businessDate';
import { dateFormat } from '@/platform/values/dateFormat';

/** Days of a calendar, each as noon on the device's clock, so that no clock change moves it to another day. */

const dateOnlyPattern = /^(\d{4})-(\d{2})-(\d{2})$/;

function atNoon(year: number, monthIndex: number, day: number): Date {
  const date = new Date(2000, 0, 1, 12);
  date.setFullYear(year, monthIndex, day);
  return date;
}

/** Null for whatever is not a real day written "YYYY-MM-DD". */
export function parseDateOnly(value: string): Date | null {
  const [, year, month, day] = dateOnlyPattern.exec(value)?.map(Number) ?? [];
  if (year === undefined || month === undefined || day === undefined) return null;
  const date = atNoon(year, month - 1, day);
  return date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

export function toDateOnly(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0');
  const month = String(date.getMonth() + 1).padStart(2, '0');
  return `${year}-${month}-${String(date.getDate()).padStart(2, '0')}`;
}

/** The shop's day, also for an owner who looks at it from abroad. */
export function today(): Date {
  const [year = 0, month = 0, day = 0] = philippineBusinessDate().split('-').map(Number);
  return atNoon(year, month - 1, day);
}

export function addDays(date: Date, days: number): Date {
  return atNoon(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

/** The first day of the month that lies so many months away. */
export function startOfMonth(date: Date, monthsAway = 0): Date {
  return atNoon(date.getFullYear(), date.getMonth() + monthsAway, 1);
}

export function endOfMonth(date: Date, monthsAway = 0): Date {
  return atNoon(date.getFullYear(), date.getMonth() + monthsAway + 1, 0);
}

/** The same month in another year, on its first day. */
export function monthInYear(month: Date, year: number): Date {
  return atNoon(year, month.getMonth(), 1);
}

export function monthGrid(month: Date): { emptyCells: number; days: Date[] } {
  const first = startOfMonth(month);
  const days = Array.from({ length: endOfMonth(month).getDate() }, (_, index) => addDays(first, index));
  return { emptyCells: first.getDay(), days };
}

/** 20 years ahead to 120 back, newest first, and the selected year wherever it lies. */
export function yearChoices(currentYear: number, selectedYear: number | undefined): number[] {
  const years = Array.from({ length: 141 }, (_, index) => currentYear + 20 - index);
  if (selectedYear === undefined || years.includes(selectedYear)) return years;
  return [...years, selectedYear].sort((a, b) => b - a);
}

const shortDate = dateFormat('en-PH', { year: 'numeric', month: 'short', day: 'numeric' });
const longDate = dateFormat('en-PH', { year: 'numeric', month: 'long', day: 'numeric' });
const monthAndYear = dateFormat('en-PH', { year: 'numeric', month: 'long' });

export const formatShortDate = (date: Date): string => shortDate.format(date);
export const formatLongDate = (date: Date): string => longDate.format(date);
export const formatMonth = (date: Date): string => monthAndYear.format(date);
