import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/pos',
  title: 'POS',
  // Quotations are written here, also by agents at farms who sell nothing.
  opens: ['pos.use', quotationRights.write],
  shares: 'sales',
  picture: 'pos',
  menu: { icon: 'ShoppingCart' },
  sells: true,
});

page({
  route: '/korvel/advance-orders',
  title: 'Advance Orders',
  tabOf: '/korvel/pos',
  opens: ['pos.use'],
  linkedFor: ['owner', 'super_admin', 'branch_sales_manager', 'cashier', 'customer_service'],
  sells: true,
});

page({ route: '/korvel/pwa/order-taker', title: 'Order Taking', opens: ['pos.use'], sells: true });

page({
  route: '/korvel/catering',
  title: 'Catering',
  isOfTrade: true,
  opens: ['pos.use'],
  menu: { icon: 'PartyPopper' },
});

page({
  route: '/korvel/rider-dispatch',
  isOfTrade: true,
  title: 'Rider Dispatch',
  opens: ['pos.use', 'deliveries.carry'],
  picture: 'transactions',
  accent: '#2563EB',
  menu: { icon: 'Bike' },
});
