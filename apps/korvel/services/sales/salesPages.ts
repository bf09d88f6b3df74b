import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/transactions',
  title: 'Transactions',
  opens: ['transactions.view'],
  shares: 'sales',
  picture: 'transactions',
  opening: 'Stacking the receipts…',
  menu: { icon: 'ArrowLeftRight' },
});

page({
  route: '/korvel/receipts',
  title: 'Files & Receipts',
  opens: ['transactions.view'],
  shares: 'sales',
  picture: 'transactions',
  menu: { icon: 'ScrollText' },
  linkedFor: ['owner', 'super_admin', 'branch_sales_manager', 'cashier', 'customer_service'],
});
