/*
 * Holds the sample records that the planner starts from, most of which the demo lists gather into
 * one state. The records refer to each other: transactions and subscriptions name their account
 * and category by id, while receipts and review items give the category by its name. Renaming an
 * id or a category therefore means following it through the other lists. Some figures are also
 * meant to agree across lists, as the comments below show.
 */
import { buildSettings } from '@/platform/cloud/buildSettings';
import type {
  PlannerAccount,
  PlannerCategory,
  PlannerGoal,
  PlannerLoan,
  PlannerProfile,
  PlannerReceipt,
  PlannerReviewItem,
  PlannerSubscription,
  PlannerTransaction,
} from './plannerRecords';

/** The words by which a sentence means the car loan. */
export const CAR = { make: 'Sakura', model: 'Trekker' };
const carName = `${CAR.make} ${CAR.model}`;
const fuelStation = 'Bayani Fuel';

/**
 * The email comes from the build settings where they have one, otherwise from the sample address.
 * This logo style is one of the two that the settings screen draws as a logo and not as a text
 * mark.
 */
export const mockProfile: PlannerProfile = {
  id: 'local-user',
  fullName: 'Mirevo Planner',
  email: buildSettings.plannerDemo.email ?? 'planner@example.com',
  themeId: 'dark-emerald',
  logoStyle: 'professional-wordmark',
};

/**
 * Without a last argument the current balance equals the opening one: Maya has 3500 in both,
 * whereas Cash opened with 12,000 and now has 10,500.
 */
const account = (
  id: string,
  name: string,
  type: PlannerAccount['type'],
  openingBalance: number,
  currentBalance = openingBalance,
): PlannerAccount => ({ id, name, type, openingBalance, currentBalance });

/**
 * Shared by the account, the transactions and a subscription, so that the references can't drift
 * apart.
 */
const firstBank = 'bank-mabini';

/**
 * Order matters: a confirmed review item is booked on the first account, and the reports page
 * lists the first five. The current balances add up to 154,400.
 */
export const defaultAccounts: readonly PlannerAccount[] = [
  account('cash', 'Cash', 'cash', 12_000, 10_500),
  account('gcash', 'GCash', 'wallet', 5000, 4200),
  account('maya', 'Maya', 'wallet', 3500),
  account(firstBank, 'Mabini Bank', 'bank', 65_000, 62_200),
  account('bank-luntian', 'Luntian Bank', 'bank', 18_000),
  account('bank-kapitan', 'Kapitan Savings', 'bank', 9000),
  account('bank-silangan', 'Silangan Bank', 'bank', 7000),
  account('bank-tala', 'Tala Bank', 'bank', 11_000),
  account('bank-bayanihan', 'Bayanihan Bank', 'bank', 15_000),
  account('bank-perlas', 'Perlas Savings', 'bank', 14_000),
  account('custom', 'Custom account', 'custom', 0),
];

/**
 * The last entry is the fallback for a suggestion whose category name isn't found, so "Other" has
 * to stay at the end. The name "Salary" is what makes a confirmed suggestion an income. The spent
 * figures are stored here and not added up from the transactions below: Food has 9400 without a
 * single food transaction.
 */
export const defaultCategories: readonly PlannerCategory[] = [
  { id: 'food', name: 'Food', monthlyBudget: 18_000, spent: 9400 },
  { id: 'diesel', name: 'Diesel', monthlyBudget: 12_000, spent: 6200 },
  { id: 'family', name: 'Family Support', monthlyBudget: 15_000, spent: 7500 },
  { id: 'salary', name: 'Salary' },
  { id: 'loan', name: 'Loan Payment', monthlyBudget: 45_000, spent: 42_500 },
  { id: 'bills', name: 'Bills', monthlyBudget: 22_000, spent: 12_800 },
  { id: 'shopping', name: 'Shopping', monthlyBudget: 8000, spent: 6100 },
  { id: 'business', name: 'Business', monthlyBudget: 30_000, spent: 14_200 },
  { id: 'subscription', name: 'Subscription', monthlyBudget: 2500, spent: 1798 },
  { id: 'other', name: 'Other', monthlyBudget: 5000, spent: 1200 },
];

/**
 * Amounts are positive, also for money that goes out; the type gives the direction. The summary
 * goes by type and not by status, so the planned loan payment of 42,500 counts in full.
 */
export const mockTransactions: readonly PlannerTransaction[] = [
  {
    id: 'tx-1',
    type: 'income',
    amount: 75_000,
    date: '2026-06-01',
    categoryId: 'salary',
    accountId: firstBank,
    description: 'Monthly salary',
    tags: ['payroll'],
    status: 'paid',
  },
  {
    id: 'tx-2',
    type: 'expense',
    amount: 350,
    date: '2026-06-03',
    categoryId: 'diesel',
    accountId: 'gcash',
    description: 'Diesel refill',
    tags: ['car'],
    status: 'paid',
    source: 'voice',
  },
  {
    id: 'tx-3',
    type: 'loan_payment',
    amount: 42_500,
    date: '2026-06-05',
    categoryId: 'loan',
    accountId: firstBank,
    description: `${carName} loan payment`,
    tags: ['auto-loan'],
    status: 'planned',
  },
  {
    id: 'tx-4',
    type: 'expense',
    amount: 7500,
    date: '2026-06-02',
    categoryId: 'family',
    accountId: 'cash',
    description: 'Family support',
    tags: ['family'],
    status: 'paid',
  },
];

/**
 * Repaid so far is 1,900,000 - 850,000 = 1,050,000, about 55 percent. At 42,500 an instalment, the
 * balance reaches exactly 0 after 20 payments, and the status then turns to paid.
 */
export const mockLoans: readonly PlannerLoan[] = [
  {
    id: 'loan-car',
    name: `${carName} loan`,
    lender: 'Auto Finance',
    originalAmount: 1_900_000,
    remainingBalance: 850_000,
    minimumPayment: 42_500,
    fullPayoffAmount: 830_000,
    dueDate: '2026-06-10',
    endDate: '2028-02-10',
    interestRate: 8.5,
    status: 'active',
  },
];

/**
 * These stand at 44.8 and 30 percent, which the summary averages to 37.4.
 */
export const mockGoals: readonly PlannerGoal[] = [
  {
    id: 'goal-emergency',
    name: 'Emergency fund',
    type: 'emergency',
    targetAmount: 250_000,
    savedAmount: 112_000,
  },
  {
    id: 'goal-car',
    name: 'Car maintenance fund',
    type: 'car_maintenance',
    targetAmount: 60_000,
    savedAmount: 18_000,
  },
];

/**
 * The same purchase as the diesel transaction and the first review item: 350 on the same day. The
 * expiry is three months after the receipt's date.
 */
export const mockReceipts: readonly PlannerReceipt[] = [
  {
    id: 'receipt-1',
    merchant: fuelStation,
    date: '2026-06-03',
    totalAmount: 350,
    categorySuggestion: 'Diesel',
    expiresAt: '2026-09-03',
    status: 'review',
  },
];

/**
 * The duplicate flag is written by hand here; it is worked out only when an item is edited. The
 * first item has the amount, day and category of "tx-2".
 */
export const mockReviewItems: readonly PlannerReviewItem[] = [
  {
    id: 'review-1',
    title: `${fuelStation} receipt`,
    source: 'ocr',
    amount: 350,
    date: '2026-06-03',
    category: 'Diesel',
    description: 'Mock OCR result',
    duplicateRisk: true,
  },
  {
    id: 'review-2',
    title: 'Parents support',
    source: 'voice',
    amount: 7500,
    date: '2026-06-02',
    category: 'Family Support',
    description: 'I gave my parents 7,500.',
  },
  {
    id: 'review-3',
    title: 'CSV row pending',
    source: 'import',
    amount: 1299,
    date: '2026-06-04',
    category: 'Subscription',
    description: 'Imported subscription charge',
  },
];

/**
 * Together 549 + 1249 = 1798, the amount that the Subscription category has as spent.
 */
export const mockSubscriptions: readonly PlannerSubscription[] = [
  {
    id: 'subscription-1',
    name: 'Sinehan Stream',
    amount: 549,
    billingDate: '2026-06-18',
    accountId: 'gcash',
    categoryId: 'subscription',
    autoRenewReminder: true,
  },
  {
    id: 'subscription-2',
    name: 'Workspace tools',
    amount: 1249,
    billingDate: '2026-06-22',
    accountId: firstBank,
    categoryId: 'subscription',
    autoRenewReminder: true,
  },
];
