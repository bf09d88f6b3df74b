import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/products',
  title: 'Products',
  opens: ['products.manage'],
  adds: 'products.create',
  shares: 'inventory',
  picture: 'inventory',
  menu: { icon: 'Tag' },
  linkedFor: ['owner', 'super_admin', 'branch_sales_manager'],
});

/** The services of a salon, and what they use up. */
page({
  route: '/korvel/salon',
  title: 'Services & Consumables',
  opens: ['products.manage'],
  picture: 'payroll',
  menu: { icon: 'Scissors' },
});
