/*
 * Holds the planner's lists as one state and works out the next state from an act. The function
 * that applies acts reads no clock and changes nothing in place; new ids arrive inside the act, so
 * the same lists and act give the same result. Review items take one path into transactions, which
 * serves both for confirming them and for checking an edited one against what is already booked.
 */
import { roundMoney } from '@/platform/values/money';
import {
  defaultAccounts,
  defaultCategories,
  mockGoals,
  mockLoans,
  mockReceipts,
  mockReviewItems,
  mockTransactions,
} from './demoData';
import { detectDuplicate } from './financeSummary';
import type {
  PlannerAccount,
  PlannerCategory,
  PlannerGoal,
  PlannerLoan,
  PlannerReceipt,
  PlannerReviewItem,
  PlannerTransaction,
  TransactionStatus,
} from './plannerRecords';

export interface PlannerLists {
  accounts: readonly PlannerAccount[];
  categories: readonly PlannerCategory[];
  transactions: readonly PlannerTransaction[];
  loans: readonly PlannerLoan[];
  goals: readonly PlannerGoal[];
  receipts: readonly PlannerReceipt[];
  reviewItems: readonly PlannerReviewItem[];
}

export const demoLists: PlannerLists = {
  accounts: defaultAccounts,
  categories: defaultCategories,
  transactions: mockTransactions,
  loans: mockLoans,
  goals: mockGoals,
  receipts: mockReceipts,
  reviewItems: mockReviewItems,
};

/**
 * Only these fields can be edited; title, source and id stay with the item.
 */
export type ReviewItemChanges = Pick<PlannerReviewItem, 'amount' | 'date' | 'description' | 'category'>;

export type PlannerAct =
  | { type: 'addTransaction'; transaction: PlannerTransaction }
  | { type: 'updateTransactionStatus'; id: string; status: TransactionStatus }
  | { type: 'addAccount'; account: PlannerAccount }
  /** `transactionId` is that of the transaction which the item may become. */
  | { type: 'confirmReviewItem'; id: string; transactionId: string }
  | { type: 'editReviewItem'; id: string; changes: ReviewItemChanges }
  | { type: 'deleteReviewItem'; id: string }
  | { type: 'markLoanPaymentPaid'; id: string };

let lastStamp = 0;

/** Two of one millisecond differ, also when the clock was set back in between. */
export function newPlannerId(prefix: 'tx' | 'account'): string {
  // Takes the clock unless that isn't past the last stamp: after 1000, a clock still at 1000 gives
  // 1001, and one set back to 990 then gives 1002. The last stamp is kept in memory only and
  // starts again from 0 when the app does.
  lastStamp = Math.max(Date.now(), lastStamp + 1);
  return `${prefix}-${lastStamp}`;
}

/**
 * The suggestion as it would be booked: pending, on the first account, with its source as the tag.
 */
function transactionOf(item: PlannerReviewItem, id: string, lists: PlannerLists): PlannerTransaction {
  const { accounts, categories } = lists;
  // Names have to match exactly. An unknown one falls to the last category, and the id is left
  // empty only when there are no categories at all.
  const category = categories.find(({ name }) => name === item.category) ?? categories.at(-1);
  return {
    id,
    type: item.category === 'Salary' ? 'income' : 'expense',
    amount: item.amount,
    date: item.date,
    categoryId: category?.id ?? '',
    accountId: accounts[0]?.id ?? '',
    description: item.description,
    tags: [item.source],
    status: 'pending',
    source: item.source,
  };
}

function payInstalment(loan: PlannerLoan): PlannerLoan {
  // The last instalment may be larger than the rest: 30,000 - 42,500 stops at 0, and the loan is
  // then paid. Rounding keeps a stray fraction from holding the balance just above 0.
  const remainingBalance = Math.max(0, roundMoney(loan.remainingBalance - loan.minimumPayment));
  return { ...loan, remainingBalance, status: remainingBalance === 0 ? 'paid' : loan.status };
}

/**
 * Lists that an act doesn't touch are handed on as the same objects. New transactions and accounts
 * go to the front, so an added account also becomes the one that confirmed items are booked on.
 * Account balances aren't altered by any act.
 */
export function applyPlannerAct(lists: PlannerLists, act: PlannerAct): PlannerLists {
  const { accounts, loans, reviewItems, transactions } = lists;
  switch (act.type) {
    case 'addTransaction':
      return { ...lists, transactions: [act.transaction, ...transactions] };
    case 'updateTransactionStatus': {
      const { id, status } = act;
      return {
        ...lists,
        transactions: transactions.map((one) => (one.id === id ? { ...one, status } : one)),
      };
    }
    case 'addAccount':
      return { ...lists, accounts: [act.account, ...accounts] };
    case 'confirmReviewItem': {
      const item = reviewItems.find(({ id }) => id === act.id);
      // Confirming an item that has already gone returns the very same state, so a second press
      // can't book it twice.
      if (!item) return lists;
      return {
        ...lists,
        transactions: [transactionOf(item, act.transactionId, lists), ...transactions],
        reviewItems: reviewItems.filter(({ id }) => id !== act.id),
      };
    }
    case 'editReviewItem': {
      const { id, changes } = act;
      // The flag is worked out from the changed values, not the old ones: raising the demo fuel
      // receipt from 350 to 360 ends its match with "tx-2" and clears the warning.
      const edit = (one: PlannerReviewItem) => {
        const item = { ...one, ...changes };
        return { ...item, duplicateRisk: detectDuplicate(transactionOf(item, id, lists), transactions) };
      };
      return { ...lists, reviewItems: reviewItems.map((one) => (one.id === id ? edit(one) : one)) };
    }
    case 'deleteReviewItem':
      return { ...lists, reviewItems: reviewItems.filter(({ id }) => id !== act.id) };
    case 'markLoanPaymentPaid':
      // Takes one instalment off with each act and adds no transaction for it; an id that no loan
      // has leaves the loans as they were.
      return { ...lists, loans: loans.map((loan) => (loan.id === act.id ? payInstalment(loan) : loan)) };
  }
}
