/*
 * Pins down how the planner rounds and prints money, percentages and dates.
 */
import { money, percent, shortDate } from './formatters';

test('pesos are whole, with halves away from zero', () => {
  expect([0, 99.5, -99.5, 1250000.4].map(money)).toEqual(['₱0', '₱100', '-₱100', '₱1,250,000']);
});

// Rounding -0.2 gives minus zero, which must be printed without its sign.
test('percentages round halves up', () => {
  expect([12.5, -12.5, 0.49, -0.2].map(percent)).toEqual(['13%', '-12%', '0%', '0%']);
});

test('dates lose their year', () => {
  expect(shortDate('2026-06-05T12:00:00')).toBe('Jun 5');
  expect(shortDate('2026-06-05')).toBe('Jun 5');
});
