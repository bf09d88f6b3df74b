import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/online-store',
  title: 'Online Store',
  opens: ['customer_experience.manage', 'store_profile.manage'],
  picture: 'pos',
  accent: '#0F766E',
  menu: { icon: 'Store' },
});

page({
  route: '/korvel/distribution',
  title: 'Distribution Store',
  opens: ['customer_experience.manage', 'store_profile.manage'],
  picture: 'purchase_order',
  accent: '#0F766E',
  menu: { icon: 'Warehouse', below: '/korvel/online-store' },
});
