import { linesUpTo, namesWithRoom, shortPeso } from './chartScale';

test.each([
  [0, [0]],
  [3, [0, 1, 2, 3]],
  [12_000, [0, 5000, 10_000, 15_000]],
  [0.9, [0, 0.5, 1]],
])('the lines of a chart up to %d are round and hold its largest bar', (most, lines) => {
  expect(linesUpTo(most)).toEqual(lines);
});

test('a month of bars on a phone names the days that have room, and today', () => {
  const shown = namesWithRoom(31, 300, 42);
  expect(shown.has(30)).toBe(true);
  expect(shown.size * 42).toBeLessThanOrEqual(300);
});

test.each([
  [950, '₱950'],
  [12_000, '₱12k'],
  [1_540_000, '₱1.5M'],
])('%d stands beside its line as %s', (amount, text) => {
  expect(shortPeso(amount)).toBe(text);
});
