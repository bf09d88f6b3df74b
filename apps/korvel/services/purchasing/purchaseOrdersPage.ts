import { page } from '@/apps/korvel/services/shell/page';

export const purchaseOrdersPage = page({
  route: '/korvel/purchase-orders',
  title: 'Purchase Orders',
  opens: ['purchase_orders.manage'],
  adds: 'purchase_orders.create',
  shares: 'purchases',
  picture: 'purchase_order',
  opening: 'Calling the suppliers…',
  menu: { icon: 'Truck' },
});
