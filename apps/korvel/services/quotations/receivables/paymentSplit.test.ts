import { addPaymentMonths, equalPaymentSplit, reconcilePaymentSplit } from './paymentSplit';

test('parts add up to the centavo, whichever of them is typed anew', () => {
  expect(equalPaymentSplit(100, 3)).toEqual([33.34, 33.33, 33.33]);
  let parts = equalPaymentSplit(900, 3).map((amount) => ({ amount, manual: false }));
  const steps = [
    [0, 500, [500, 200, 200]],
    [1, 100, [500, 100, 300]],
    // The earlier amounts make room once they no longer fit.
    [2, 600, [150, 150, 600]],
    [2, 950, [0, 0, 900]],
  ] as const;
  for (const [index, amount, expected] of steps) {
    parts = reconcilePaymentSplit(900, parts, index, amount);
    expect(parts.map((part) => part.amount)).toEqual(expected);
  }
});

test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2026-11-15', 3, '2027-02-15'],
  ['soon', 1, 'soon'],
])('%s and %i months', (date, months, later) => {
  expect(addPaymentMonths(date, months)).toBe(later);
});
