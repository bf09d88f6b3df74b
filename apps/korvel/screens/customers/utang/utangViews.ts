import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import type { AccountQuery } from '@/apps/korvel/offline/customers/creditLedger';
import type { CreditAccount, CreditTransaction } from '@/apps/korvel/offline/customers/types';
import { SOON_DAYS } from '@/apps/korvel/services/customers/creditRules';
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

/** Answers which accounts a view shows: most show whoever owes something, by the day on which it is due. */
export function queryOf(view: UtangView): Pick<AccountQuery, 'show' | 'dueFrom' | 'dueUntil'> {
  if (view === 'all') return {};
  if (view === 'overdue') return { show: 'overdue' };
  if (view === 'soon') {
    return { show: 'owing', dueFrom: philippineBusinessDate(), dueUntil: businessDateIn(SOON_DAYS) };
  }
  return { show: 'owing', dueFrom: view === 'later' ? businessDateIn(SOON_DAYS + 1) : undefined };
}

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
export const accountColumns: ReadonlyArray<RecordColumn<CreditAccount>> = [
  { title: 'Customer', value: ({ customerName }) => customerName },
  { title: 'Phone', value: ({ customerPhone }) => customerPhone },
  { title: 'Email', value: ({ customerEmail }) => customerEmail },
  {
    title: 'Due date',
    value: ({ dueDate }) => dueDate,
    text: ({ dueDate }) => (dueDate ? dayText(dueDate) : '—'),
  },
  {
    title: 'Status',
    value: (account) => dueChipOf(account).label,
    text: (account) => sayOnPaper(dueChipOf(account).label),
  },
  priceColumn('Limit', ({ creditLimit }) => creditLimit),
  moneyColumn('Balance', ({ balance }) => balance),
];
