import { getFinanceSummary } from './state/financeSummary';
import {
  applyPlannerAct,
  demoLists,
  newPlannerId,
  type PlannerAct,
  type PlannerLists,
} from './state/plannerActs';
import type { TransactionType } from './state/plannerRecords';
import { spentIn } from './state/spending';

const summaryOf = ({ accounts, transactions, loans, goals }: PlannerLists) =>
  getFinanceSummary(accounts, transactions, loans, goals);

const added = (type: TransactionType, amount: number): PlannerAct => ({
  type: 'addTransaction',
  transaction: {
    id: newPlannerId('tx'),
    type,
    amount,
    date: '2026-06-05',
    categoryId: 'food',
    accountId: 'cash',
    description: '',
    tags: [],
    status: 'paid',
  },
});
const confirmed = (id: string): PlannerAct => ({
  type: 'confirmReviewItem',
  id,
  transactionId: newPlannerId('tx'),
});

test('sums follow every act by exactly its amount', () => {
  const centavos = Array.from({ length: 30 }, () => [added('expense', 0.1), { totalExpenses: 0.1 }] as const);
  const acts: ReadonlyArray<readonly [PlannerAct, Partial<Record<string, number>>]> = [
    ...centavos,
    [added('income', 950.5), { monthlyIncome: 950.5 }],
    [confirmed('review-2'), { totalExpenses: 7500 }],
    // A second press comes before the card is gone.
    [confirmed('review-2'), {}],
    [{ type: 'deleteReviewItem', id: 'review-1' }, {}],
    [confirmed('review-1'), {}],
    [added('loan_payment', 42_500), { debtPayments: 42_500 }],
    [{ type: 'updateTransactionStatus', id: 'tx-3', status: 'paid' }, {}],
    [{ type: 'markLoanPaymentPaid', id: 'loan-car' }, {}],
  ];
  let lists = demoLists;
  const expected: Record<string, number> = {
    monthlyIncome: 75_000,
    totalExpenses: 7850,
    debtPayments: 42_500,
  };
  for (const [act, changes] of acts) {
    lists = applyPlannerAct(lists, act);
    for (const [name, change = 0] of Object.entries(changes)) {
      expected[name] = Math.round(((expected[name] ?? 0) + change) * 100) / 100;
    }
    expect(summaryOf(lists)).toMatchObject(expected);
  }
  expect(summaryOf(lists)).toMatchObject({ cashRemaining: -24_402.5, projectedEndingBalance: 129_997.5 });
  const spent = (wanted: string) =>
    lists.categories
      .filter(({ id }) => id === wanted)
      .map((category) => spentIn(category, lists.transactions));
  // Thirty times 0.10 and an instalment for food, by mistake; the parents' money in its own category.
  expect([...spent('food'), ...spent('family')]).toEqual([51_903, 15_000]);
  expect(new Set(lists.transactions.map(({ id }) => id)).size).toBe(lists.transactions.length);
});

test('a loan is paid off after its last instalment and stays so', () => {
  const pay = (times: number) =>
    Array.from({ length: times }).reduce<PlannerLists>(
      (lists) => applyPlannerAct(lists, { type: 'markLoanPaymentPaid', id: 'loan-car' }),
      demoLists,
    ).loans;
  expect(pay(19)).toMatchObject([{ remainingBalance: 42_500, status: 'active' }]);
  expect(pay(21)).toMatchObject([{ remainingBalance: 0, status: 'paid' }]);
});

test('ids of one millisecond differ', () => {
  jest.useFakeTimers({ now: new Date('2026-06-05T12:00:00Z') });
  const ids = [newPlannerId('tx'), newPlannerId('tx'), newPlannerId('tx')];
  jest.useRealTimers();
  expect(new Set(ids).size).toBe(3);
});
