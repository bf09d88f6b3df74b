/*
 * Turns the planner's lists into the totals and percentages that its screens show, and spots
 * transactions that look alike. Nothing is stored or changed, so the same lists give the same
 * figures. Money is added up in whole centavos, and every percentage starts from one share
 * function that settles what a whole of zero means.
 */
import { roundMoney } from '@/platform/values/money';
import type {
  PlannerAccount,
  PlannerGoal,
  PlannerLoan,
  PlannerTransaction,
  TransactionType,
} from './plannerRecords';

export interface FinanceSummary {
  currentCash: number;
  monthlyIncome: number;
  totalExpenses: number;
  debtPayments: number;
  /**
   * Income less expenses and loan payments, without what the accounts hold: 75,000 - 7850 - 42,500
   * = 24,650 for the demo records.
   */
  cashRemaining: number;
  /**
   * The same flow on top of the account balances: 154,400 + 24,650 = 179,050.
   */
  projectedEndingBalance: number;
  /** Percent. */
  debtFreeProgress: number;
  goalProgress: number;
}

/** Adds up in whole centavos: added one by one, 0.10 and 0.20 would come to a hair more than 0.30. */
const sum = (amounts: readonly number[]) =>
  roundMoney(amounts.reduce((total, amount) => total + Math.round(amount * 100), 0) / 100);

/** What was never borrowed is repaid, and a goal of nothing is reached. */
export const shareOf = (part: number, whole: number): number => (whole === 0 ? 100 : (part / whole) * 100);

export function getFinanceSummary(
  accounts: readonly PlannerAccount[],
  transactions: readonly PlannerTransaction[],
  loans: readonly PlannerLoan[],
  goals: readonly PlannerGoal[],
): FinanceSummary {
  // Picks by type alone, so neither the date nor the status of a transaction keeps it out of a
  // total.
  const sumOf = (wanted: TransactionType) =>
    sum(transactions.filter(({ type }) => type === wanted).map(({ amount }) => amount));
  const currentCash = sum(accounts.map(({ currentBalance }) => currentBalance));
  const monthlyIncome = sumOf('income');
  const totalExpenses = sumOf('expense');
  const debtPayments = sumOf('loan_payment');
  const borrowed = sum(loans.map(({ originalAmount }) => originalAmount));
  const owed = sum(loans.map(({ remainingBalance }) => remainingBalance));
  // Capped one by one before averaging, so that an overfilled goal can't make up for another: 150
  // and 50 percent give 75, not 100. With no goals the sum of 0 is divided by 1, and the progress
  // is 0.
  const reached = goals.map((goal) => Math.min(100, shareOf(goal.savedAmount, goal.targetAmount)));
  return {
    currentCash,
    monthlyIncome,
    totalExpenses,
    debtPayments,
    cashRemaining: sum([monthlyIncome, -totalExpenses, -debtPayments]),
    projectedEndingBalance: sum([currentCash, monthlyIncome, -totalExpenses, -debtPayments]),
    debtFreeProgress: shareOf(borrowed - owed, borrowed),
    goalProgress: reached.reduce((total, one) => total + one, 0) / (reached.length || 1),
  };
}

/** Whether another one of the list has the same amount, day and category. */
export function detectDuplicate(
  candidate: PlannerTransaction,
  transactions: readonly PlannerTransaction[],
): boolean {
  // Skipping the candidate's own id keeps a transaction that is already in the list from matching
  // itself.
  return transactions.some(
    ({ id, amount, date, categoryId }) =>
      id !== candidate.id &&
      amount === candidate.amount &&
      date === candidate.date &&
      categoryId === candidate.categoryId,
  );
}
