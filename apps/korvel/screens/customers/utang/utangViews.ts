import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import type { CreditAccount, CreditTransaction } from '@/apps/korvel/offline/customers/records';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { dueChipOf } from './dueChip';

export type UtangView = 'owing' | 'overdue' | 'all' | 'remind' | 'charges' | 'payments' | 'returns';

/** What the page shows: accounts, or what was written on them. */
export const VIEWS: Readonly<Record<UtangView, { label: string; lines?: CreditTransaction['type'] }>> = {
  owing: { label: 'With Balance' },
  overdue: { label: 'Overdue' },
  all: { label: 'All Customers' },
  remind: { label: 'Remind' },
  charges: { label: 'Utang Entries', lines: 'charge' },
  payments: { label: 'Recent Payments', lines: 'payment' },
  returns: { label: 'Cancelled', lines: 'return' },
};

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

/** Of the file. */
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
  {
    title: 'Limit',
    value: ({ creditLimit }) => creditLimit,
    text: ({ creditLimit }) => formatPeso(creditLimit),
    isNumber: true,
  },
  {
    title: 'Balance',
    value: ({ balance }) => balance,
    text: ({ balance }) => formatPeso(balance),
    isNumber: true,
    sum: (found) => formatPeso(found.reduce((sum, { balance }) => sum + balance, 0)),
  },
];
