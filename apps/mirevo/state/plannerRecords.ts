export type TransactionType = 'income' | 'expense' | 'loan_payment';
export type TransactionStatus = 'paid' | 'planned' | 'pending';
/** Where a suggested transaction comes from. */
export type SuggestionSource = 'ocr' | 'voice' | 'import';

export interface PlannerProfile {
  id: string;
  fullName: string;
  email: string;
  themeId: string;
  logoStyle: string;
}

export interface PlannerAccount {
  id: string;
  name: string;
  type: 'cash' | 'wallet' | 'bank' | 'custom';
  openingBalance: number;
  currentBalance: number;
}

export interface PlannerCategory {
  id: string;
  /** Suggestions and sentences refer to a category by its name. */
  name: string;
  monthlyBudget?: number;
  spent?: number;
}

export interface PlannerTransaction {
  id: string;
  type: TransactionType;
  /** Positive: the type says which way the money goes. */
  amount: number;
  /** "YYYY-MM-DD", as are all dates of the planner. */
  date: string;
  categoryId: string;
  accountId: string;
  description: string;
  tags: readonly string[];
  status: TransactionStatus;
  /** None for what was entered by hand. */
  source?: SuggestionSource;
}

export interface PlannerLoan {
  id: string;
  name: string;
  lender: string;
  originalAmount: number;
  remainingBalance: number;
  minimumPayment: number;
  fullPayoffAmount: number;
  dueDate: string;
  endDate: string;
  interestRate: number;
  status: 'active' | 'paid';
}

export interface PlannerGoal {
  id: string;
  name: string;
  /** Lower-case words, joined by underscores. */
  type: string;
  targetAmount: number;
  savedAmount: number;
}

export interface PlannerReceipt {
  id: string;
  merchant: string;
  date: string;
  totalAmount: number;
  categorySuggestion: string;
  imageUrl?: string;
  expiresAt: string;
  status: string;
}

export interface PlannerReviewItem {
  id: string;
  title: string;
  source: SuggestionSource;
  amount: number;
  date: string;
  /** A name, not an id. */
  category: string;
  description: string;
  duplicateRisk?: boolean;
}

export interface PlannerSubscription {
  id: string;
  name: string;
  amount: number;
  billingDate: string;
  accountId: string;
  categoryId: string;
  autoRenewReminder: boolean;
}
