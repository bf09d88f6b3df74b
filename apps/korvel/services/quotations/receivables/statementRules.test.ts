import { getPlenboAging } from './receivableRules';
import { projectStatement, reconcileStatement } from './statementRules';

test.each([
  [undefined, 0, 'current'],
  ['2026-08-14', 0, 'current'],
  ['2026-08-13', 1, '1_30'],
  ['2026-07-15', 30, '1_30'],
  ['2026-07-14', 31, '31_60'],
  ['2026-05-16', 90, '61_90'],
  ['2026-05-15', 91, 'over_90'],
])('what was due on %s is %i days late on August 14', (dueDate, daysOverdue, bucket) => {
  expect(getPlenboAging(dueDate, '2026-08-14')).toEqual({ daysOverdue, bucket });
});

test('a statement can be checked with a calculator', () => {
  const entry = (id: string, entryType: string, amount: number, effectiveAt: string) => ({
    id,
    entryType,
    amount,
    effectiveAt,
    dueDate: '2024-01-20',
  });
  const statement = projectStatement(
    [
      entry('d', 'adjustment', 25.5, '2024-02-15'),
      entry('a', 'charge', 900, '2024-01-05'),
      entry('b', 'payment', -400, '2024-02-03'),
      entry('c', 'credit', -50, '2024-02-10'),
      entry('e', 'payment', -475.5, '2024-03-01'),
    ],
    '2024-02-01',
    '2024-02-29',
  );
  expect(statement).toMatchObject({
    openingBalance: 900,
    paymentsTotal: 400,
    creditsTotal: 50,
    closingBalance: 475.5,
  });
  expect(statement.lines.map(({ balance, agingBucket }) => [balance, agingBucket])).toEqual([
    [500, '31_60'],
    [450, '31_60'],
    [475.5, '31_60'],
  ]);
  expect(reconcileStatement(statement)).toBe(true);
  expect(reconcileStatement({ ...statement, paymentsTotal: 399.99 })).toBe(false);
});
