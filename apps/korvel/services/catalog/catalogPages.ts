import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/products',
  title: 'Products',
  opens: ['products.manage'],
  adds: 'products.create',
  shares: 'inventory',
  picture: 'inventory',
  menu: { icon: 'Layers' },
  linkedFor: ['owner', 'super_admin', 'branch_sales_manager'],
});

/** What a salon does, and what it uses up for that. */
page({
  route: '/korvel/salon',
  title: 'Services & Consumables',
  opens: ['products.manage'],
  picture: 'payroll',
  menu: { icon: 'FlaskConical' },
});
