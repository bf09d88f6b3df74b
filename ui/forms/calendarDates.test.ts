/*
 * Checks reading, writing and stepping through calendar days, mostly at the edges: leap days, very
 * early years, month ends and the ends of the year list.
 */
import {
  monthGrid,
  monthInYear,
  parseDateOnly,
  startOfMonth,
  toDateOnly,
  yearChoices,
} from './calendarDates';

/**
 * Throws on a bad date, so that a slip in a test's own data does not pass for a result.
 */
function date(value: string): Date {
  const parsed = parseDateOnly(value);
  if (!parsed) throw new Error(`${value} is no date`);
  return parsed;
}

test('a day of the calendar is read and written back unchanged', () => {
  // Year 50 is here because the Date constructor would read it as 1950.
  for (const value of ['2024-02-29', '1850-07-04', '0050-01-01', '2026-12-31']) {
    expect(toDateOnly(date(value))).toBe(value);
  }
});

test.each([
  '',
  '2023-02-29',
  '2024-13-01',
  '2024-00-10',
  '2024-04-31',
  '2024-2-5',
  ' 2024-02-05',
  '2024-02-05T08:00',
  'soon',
])('"%s" is no date', (value) => {
  // "2023-02-29" has the right form but rolls over to 1 March, so its parts no longer match.
  expect(parseDateOnly(value)).toBeNull();
});

test.each([
  ['2025-06', 0, 30], // begins on a Sunday
  ['2025-03', 6, 31], // begins on a Saturday: six rows
  ['2024-02', 4, 29],
])('the grid of %s has %i empty cells and %i days', (month, emptyCells, days) => {
  const grid = monthGrid(date(`${month}-15`));
  expect([grid.emptyCells, grid.days.length]).toEqual([emptyCells, days]);
});

test('months and years are reached without skipping any', () => {
  expect(toDateOnly(startOfMonth(date('2025-01-31'), -1))).toBe('2024-12-01');
  // February has no 31st: keeping the day would end up in March.
  expect(toDateOnly(startOfMonth(date('2025-01-31'), 1))).toBe('2025-02-01');
  expect(toDateOnly(monthInYear(date('2025-03-31'), 2030))).toBe('2030-03-01');
});

test('the year list takes in a selected year outside it', () => {
  // 2026 + 20 is 2046, and 140 steps down from there is 1906.
  const years = yearChoices(2026, undefined);
  expect([years.length, years[0], years.at(-1)]).toEqual([141, 2046, 1906]);
  const withOld = yearChoices(2026, 1850);
  expect([withOld.length, withOld.at(-1)]).toEqual([142, 1850]);
  expect(yearChoices(2026, 2090)[0]).toBe(2090);
});
