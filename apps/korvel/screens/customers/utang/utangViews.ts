import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import type { CreditTransaction } from '@/apps/korvel/offline/customers/types';
import { SOON_DAYS } from '@/apps/korvel/services/customers/creditRules';
import { madeOf } from '@/apps/korvel/services/customers/customerDebts';
import type { Debtor, DebtorQuery } from '@/apps/korvel/services/customers/debtors';
import { moneyColumn, priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { businessDateIn, dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { dueChipOf } from './dueChip';

export type UtangView =
  'owing' | 'overdue' | 'soon' | 'later' | 'all' | 'remind' | 'charges' | 'payments' | 'returns';

/** The views of the page: accounts, or what was written on them. */
export const VIEWS: Readonly<Record<UtangView, { label: string; lines?: CreditTransaction['type'] }>> = {
  owing: { label: 'With Balance' },
  overdue: { label: 'Overdue' },
  soon: { label: 'This week' },
  later: { label: 'Not due yet' },
  all: { label: 'All Customers' },
  remind: { label: 'Remind' },
  charges: { label: 'Utang Entries', lines: 'charge' },
  payments: { label: 'Recent Payments', lines: 'payment' },
  returns: { label: 'Cancelled', lines: 'return' },
};

/** Answers whom a view shows: most show whoever owes something, by the day on which it is due. */
export function queryOf(view: UtangView): Omit<DebtorQuery, 'businessId' | 'branchId' | 'search'> {
  if (view === 'all') return { withAccounts: true };
  if (view === 'overdue') return { dueUntil: businessDateIn(-1) };
  if (view === 'soon') return { dueFrom: philippineBusinessDate(), dueUntil: businessDateIn(SOON_DAYS) };
  return { dueFrom: view === 'later' ? businessDateIn(SOON_DAYS + 1) : undefined };
}

/** What somebody owes, below zero where they have paid too much. */
export const balanceOf = ({ total, account }: Debtor): number => total || Math.min(0, account?.balance ?? 0);

export const dueChipOfDebtor = (debtor: Debtor) =>
  dueChipOf({ balance: balanceOf(debtor), dueDate: debtor.dueDate });

export const viewsFor = (maySetUp: boolean) => [
  ...Object.entries(VIEWS).map(([key, { label }]) => ({ key, label })),
  ...(maySetUp ? [{ key: 'settings', label: 'Reminder Setup' }] : []),
];

export const CONTACTS = [
  { key: 'any', label: 'Everybody' },
  { key: 'phone', label: 'Has a phone' },
  { key: 'email', label: 'Has an email' },
  { key: 'missing', label: 'Phone or email missing' },
];

/** The columns of the exported file. */
export const debtorColumns: ReadonlyArray<RecordColumn<Debtor>> = [
  { title: 'Customer', value: ({ customerName }) => customerName },
  { title: 'Phone', value: ({ customerPhone }) => customerPhone },
  { title: 'Email', value: ({ customerEmail }) => customerEmail },
  {
    title: 'Due date',
    value: ({ dueDate }) => dueDate,
    text: ({ dueDate }) => (dueDate ? dayText(dueDate) : '—'),
  },
  { title: 'Status', value: (debtor) => dueChipOfDebtor(debtor).label, isWord: true },
  priceColumn('Limit', ({ account }) => account?.creditLimit),
  { title: 'Owed for', value: ({ debts }) => madeOf(debts, sayOnPaper) },
  moneyColumn('Balance', balanceOf),
];
