import { createContext, type ReactNode, use, useReducer, useState } from 'react';
import { TextThemeProvider } from '@/ui/planner/textTheme';
import { darkEmerald, type PlannerTheme, themes } from '@/ui/planner/themes';
import { keepChosenLook, readChosenLook } from './state/chosenLook';
import { defaultAccounts, defaultCategories, mockProfile, mockSubscriptions } from './state/demoData';
import {
  applyPlannerAct,
  demoLists,
  newPlannerId,
  type PlannerLists,
  type ReviewItemChanges,
} from './state/plannerActs';
import type {
  PlannerAccount,
  PlannerProfile,
  PlannerSubscription,
  PlannerTransaction,
  TransactionStatus,
} from './state/plannerRecords';

export interface PlannerContext extends PlannerLists {
  profile: PlannerProfile;
  theme: PlannerTheme;
  subscriptions: readonly PlannerSubscription[];
  setThemeId(id: string): void;
  setLogoStyle(id: string): void;
  addTransaction(transaction: PlannerTransaction): void;
  updateTransactionStatus(id: string, status: TransactionStatus): void;
  addAccount(account: PlannerAccount): void;
  confirmReviewItem(id: string): void;
  editReviewItem(id: string, changes: ReviewItemChanges): void;
  deleteReviewItem(id: string): void;
  markLoanPaymentPaid(id: string): void;
}

const nothing = () => undefined;

/** What a planner's component shows that stands outside the planner. */
const outside: PlannerContext = {
  profile: mockProfile,
  theme: darkEmerald,
  accounts: defaultAccounts,
  categories: defaultCategories,
  subscriptions: mockSubscriptions,
  transactions: [],
  loans: [],
  goals: [],
  receipts: [],
  reviewItems: [],
  setThemeId: nothing,
  setLogoStyle: nothing,
  addTransaction: nothing,
  updateTransactionStatus: nothing,
  addAccount: nothing,
  confirmReviewItem: nothing,
  editReviewItem: nothing,
  deleteReviewItem: nothing,
  markLoanPaymentPaid: nothing,
};

const Context = createContext<PlannerContext>(outside);

export function useAppTheme(): PlannerContext {
  return use(Context);
}

/** Holds what is entered for as long as the planner is open, and begins with examples. Only the look is kept. */
export function AppProvider({ children }: { children: ReactNode }) {
  // The first page already has the chosen colours.
  const [reading] = useState(readChosenLook);
  const chosen = use(reading);
  const [profile, setProfile] = useState<PlannerProfile>({
    ...mockProfile,
    themeId: chosen.themeId ?? mockProfile.themeId,
    logoStyle: chosen.logoStyle ?? mockProfile.logoStyle,
  });
  const [lists, act] = useReducer(applyPlannerAct, demoLists);
  const theme = themes.find(({ id }) => id === profile.themeId) ?? darkEmerald;

  const choose = (part: 'themeId' | 'logoStyle') => (id: string) => {
    setProfile((current) => ({ ...current, [part]: id }));
    keepChosenLook(part, id);
  };

  const planner: PlannerContext = {
    ...lists,
    profile,
    theme,
    subscriptions: mockSubscriptions,
    setThemeId: choose('themeId'),
    setLogoStyle: choose('logoStyle'),
    addTransaction: (transaction) => act({ type: 'addTransaction', transaction }),
    updateTransactionStatus: (id, status) => act({ type: 'updateTransactionStatus', id, status }),
    addAccount: (account) => act({ type: 'addAccount', account }),
    confirmReviewItem: (id) => act({ type: 'confirmReviewItem', id, transactionId: newPlannerId('tx') }),
    editReviewItem: (id, changes) => act({ type: 'editReviewItem', id, changes }),
    deleteReviewItem: (id) => act({ type: 'deleteReviewItem', id }),
    markLoanPaymentPaid: (id) => act({ type: 'markLoanPaymentPaid', id }),
  };
  return (
    <Context value={planner}>
      <TextThemeProvider theme={theme}>{children}</TextThemeProvider>
    </Context>
  );
}
