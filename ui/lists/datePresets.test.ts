/*
 * Checks the date presets against a faked clock: first every range on an ordinary day, then the
 * awkward days, then the names given to ranges. The moments are written with the offset +08:00,
 * and the expected days are the calendar days at that offset.
 */
import { listDatePresets, nameDateRange } from './datePresets';

// Puts the real clock back, so that a faked date does not leak into the next test.
afterEach(() => jest.useRealTimers());

/**
 * Sets the clock before listing, since the presets read today's date when called. The upcoming
 * ones are included, the today preset is not.
 */
function rangesOn(date: Date) {
  jest.useFakeTimers({ now: date });
  return Object.fromEntries(listDatePresets(true).map(({ key, from, to }) => [key, `${from} ${to}`]));
}

test('the presets of a Wednesday in March, wherever the device is', () => {
  expect(rangesOn(new Date('2025-03-12T23:30:00+08:00'))).toEqual({
    this_week: '2025-03-10 2025-03-12',
    last_7: '2025-03-06 2025-03-12',
    this_month: '2025-03-01 2025-03-31',
    previous_month: '2025-02-01 2025-02-28',
    last_30: '2025-02-11 2025-03-12',
    this_year: '2025-01-01 2025-12-31',
    next_month: '2025-04-01 2025-04-30',
    next_3_months: '2025-03-12 2025-06-30',
  });
});

// The Sunday moment is still Saturday in UTC, so a day taken from UTC would fail. The other cases
// cover a week of one day, a 31st before a shorter month, and ranges that cross the year.
test.each([
  ['a Sunday', new Date('2025-03-16T00:05:00+08:00'), 'this_week', '2025-03-10 2025-03-16'],
  ['a Monday', new Date('2025-03-10T00:00:00+08:00'), 'this_week', '2025-03-10 2025-03-10'],
  ['31 March', new Date('2024-03-31T00:00:00+08:00'), 'previous_month', '2024-02-01 2024-02-29'],
  ['January', new Date('2025-01-31T00:00:00+08:00'), 'previous_month', '2024-12-01 2024-12-31'],
  ['November', new Date('2025-11-30T00:00:00+08:00'), 'next_3_months', '2025-11-30 2026-02-28'],
])('on %s', (_, date, key, range) => {
  expect(rangesOn(date)[key]).toBe(range);
});

test('a range is called by its preset, today and a forward one only where those are offered', () => {
  jest.useFakeTimers({ now: new Date('2025-03-12T00:00:00+08:00') });
  expect(nameDateRange({ from: '2025-03-01', to: '2025-03-31' }, false)).toBe('This month');
  expect(nameDateRange({ from: '2025-03-01', to: '2025-03-30' }, false)).toBe('Custom range');
  expect(nameDateRange({ from: '2025-04-01', to: '2025-04-30' }, false)).toBe('Custom range');
  expect(nameDateRange({ from: '2025-04-01', to: '2025-04-30' }, true)).toBe('Next month');
  // A single day has a name only when the today preset is asked for.
  expect(nameDateRange({ from: '2025-03-12', to: '2025-03-12' }, false)).toBe('Custom range');
  expect(nameDateRange({ from: '2025-03-12', to: '2025-03-12' }, false, true)).toBe('Today');
});
