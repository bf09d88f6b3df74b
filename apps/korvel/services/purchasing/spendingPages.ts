import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/bills',
  title: 'Bills',
  opens: ['bills.manage'],
  shares: 'bills',
  picture: 'bills',
  opening: 'Sorting the envelopes…',
  menu: { icon: 'Receipt' },
});

page({
  route: '/korvel/expenses',
  title: 'Expenses',
  opens: ['expenses.manage'],
  shares: 'expenses',
  picture: 'expenses',
  opening: 'Counting the small change…',
  menu: { icon: 'ExpenseLedger' },
});
