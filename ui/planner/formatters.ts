const peso = new Intl.NumberFormat('en-PH', {
  style: 'currency',
  currency: 'PHP',
  minimumFractionDigits: 0,
  maximumFractionDigits: 0,
});
const monthAndDay = new Intl.DateTimeFormat('en-PH', { month: 'short', day: 'numeric' });

/** Whole pesos: "₱1,250". */
export function money(amount: number): string {
  return peso.format(amount);
}

export function percent(value: number): string {
  return `${Math.round(value) || 0}%`;
}

/** "Jun 5", without the year. */
export function shortDate(value: string | number): string {
  return monthAndDay.format(new Date(value));
}
