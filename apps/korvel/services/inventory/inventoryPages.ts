import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/inventory',
  title: 'Inventory',
  opens: ['inventory.manage'],
  adds: 'products.create',
  shares: 'inventory',
  picture: 'inventory',
  menu: { icon: 'Boxes' },
});

page({
  route: '/korvel/stock-count',
  title: 'Stock Count',
  opens: ['stock_count.manage'],
  shares: 'inventory',
  picture: 'inventory',
  opening: 'Counting every last sachet…',
  menu: { icon: 'ClipboardList' },
});

page({
  route: '/korvel/inventory-transfer',
  title: 'Stock transfers',
  opens: ['inventory.manage'],
  shares: 'transfers',
  picture: 'inventory',
  accent: '#EFA437',
});
