/** An expiry is a date or a short label from the package ("EXP 12/26"); blank is none. */
export function isValidInventoryExpiry(text: string | undefined): boolean {
  const label = (text ?? '').trim();
  return label.length <= 48 && /^[\p{L}\p{N}\s.,/-]*$/u.test(label);
}

const MONTHS = [
  ...['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'],
  ...['ene', 'peb', 'mar', 'abr', 'may', 'hun', 'hul', 'ago', 'set', 'okt', 'nob', 'dis'],
];

/** Reads the first number as the month, as people here write it, unless it is above 12. */
function inOrder([first = 0, second = 0]: readonly number[]): [month: number, day: number] {
  return first > 12 ? [second, first] : [first, second];
}

/**
 * A day as people type it ("12/31/2026", "31 Dis 2026") in the form that is compared with today: else the goods would expire
 * without a word. What is no whole day stays the label that it is.
 */
export function writtenExpiry(text: string): string {
  const typed = text.trim();
  const parts = typed.split(/[\s.,/-]+/).filter(Boolean);
  const named = parts.findIndex((part) => /^[a-z]{3,}$/i.test(part));
  const month = (MONTHS.indexOf((parts[named] ?? '').slice(0, 3).toLowerCase()) % 12) + 1;
  const numbers = parts.filter((_, index) => index !== named);
  if (parts.length !== 3 || (named >= 0 && month === 0) || !numbers.every((part) => /^\d+$/.test(part))) {
    return typed;
  }
  const [year = ''] = numbers.splice(numbers[0]?.length === 4 ? 0 : -1, 1);
  const others = numbers.map(Number);
  const [inYear, day] = named >= 0 ? [month, others[0] ?? 0] : inOrder(others);
  const two = (part: number) => String(part).padStart(2, '0');
  const date = `${year.length === 2 ? `20${year}` : year}-${two(inYear)}-${two(day)}`;
  const time = new Date(`${date}T00:00:00Z`);
  return Number.isFinite(time.getTime()) && time.toISOString().startsWith(date) ? date : typed;
}
