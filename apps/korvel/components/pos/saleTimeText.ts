const timeOf = (at: Date) => at.toLocaleTimeString('en-PH', { hour: '2-digit', minute: '2-digit' });

/** "Jan 5, 2025" and "02:30 PM". */
export function saleTimeText(time: string): [date: string, time: string] {
  const at = new Date(time);
  return [at.toLocaleDateString('en-PH', { month: 'short', day: 'numeric', year: 'numeric' }), timeOf(at)];
}

/** For a list: "2:30 PM" of today, "Jan 5, 2:30 PM" of this year. */
export function shortTimeText(time: string, now = new Date()): string {
  const at = new Date(time);
  // The time stays whole where a line breaks.
  const clock = timeOf(at)
    .replace(/^0/, '')
    .replace(/\s(?=[AP]M$)/i, '\u00a0');
  if (at.toDateString() === now.toDateString()) return clock;
  const year = at.getFullYear() === now.getFullYear() ? undefined : 'numeric';
  return `${at.toLocaleDateString('en-PH', { month: 'short', day: 'numeric', year })}, ${clock}`;
}
