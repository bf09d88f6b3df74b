import type { ImageRequireSource } from 'react-native';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { getKorvelMenuLabelForRoute } from './navigation';

export interface RouteVisual {
  label: string;
  accent: string;
  image?: ImageRequireSource;
}

/** The menu's illustrations, by the names that dashboard tiles use for them. */
export const menuPictures = {
  accessories: require('@/assets/korvel/menu-icons-v2/accessories.png'),
  appointments: require('@/assets/korvel/menu-icons-v2/appointments.png'),
  attendance: require('@/assets/korvel/menu-icons-v2/attendance.png'),
  bills: require('@/assets/korvel/menu-icons-v2/bills.png'),
  cash: require('@/assets/korvel/menu-icons-v2/cash.png'),
  consumables: require('@/assets/korvel/menu-icons-v2/consumables.png'),
  credit: require('@/assets/korvel/menu-icons-v2/credit.png'),
  customer: require('@/assets/korvel/menu-icons-v2/customer.png'),
  expenses: require('@/assets/korvel/menu-icons-v2/expenses.png'),
  inventory: require('@/assets/korvel/menu-icons-v2/inventory.png'),
  learning_hub: require('@/assets/korvel/menu-icons-v2/learning_hub.png'),
  members: require('@/assets/korvel/menu-icons-v2/members.png'),
  orders_tables: require('@/assets/korvel/menu-icons-v2/orders_tables.png'),
  patients: require('@/assets/korvel/menu-icons-v2/patients.png'),
  payroll: require('@/assets/korvel/menu-icons-v2/payroll.png'),
  pos: require('@/assets/korvel/menu-icons-v2/pos.png'),
  preparation: require('@/assets/korvel/menu-icons-v2/preparation.png'),
  purchase_order: require('@/assets/korvel/menu-icons-v2/purchase_order.png'),
  reports: require('@/assets/korvel/menu-icons-v2/reports.png'),
  roles: require('@/assets/korvel/menu-icons-v2/roles.png'),
  services: require('@/assets/korvel/menu-icons-v2/services.png'),
  settings: require('@/assets/korvel/menu-icons-v2/settings.png'),
  timeline_audit: require('@/assets/korvel/menu-icons-v2/timeline_audit.png'),
  transactions: require('@/assets/korvel/menu-icons-v2/transactions.png'),
} as const satisfies Record<string, ImageRequireSource>;

const visuals: Readonly<Partial<Record<string, RouteVisual>>> = {
  '/korvel/dashboard': { label: 'Dashboard', accent: '#14B8A6' },
  '/korvel/pos': { label: 'POS', accent: '#30B69F', image: menuPictures.pos },
  '/korvel/transactions': { label: 'Transactions', accent: '#0F766E', image: menuPictures.transactions },
  '/korvel/inventory': { label: 'Inventory', accent: '#EFA437', image: menuPictures.inventory },
  '/korvel/products': { label: 'Products', accent: '#EFA437', image: menuPictures.inventory },
  '/korvel/menu': { label: 'Menu & Recipes', accent: '#7C3AED' },
  '/korvel/preparation': { label: 'Preparation Queue', accent: '#0F766E' },
  '/korvel/supply-trail': { label: 'Supply Trail', accent: '#0F766E', image: menuPictures.inventory },
  '/korvel/food-production': { label: 'Batch Production', accent: '#D97706', image: menuPictures.inventory },
  '/korvel/rider-dispatch': { label: 'Rider Dispatch', accent: '#2563EB', image: menuPictures.transactions },
  '/korvel/operations': { label: 'Orders & Tables', accent: '#F97316', image: menuPictures.orders_tables },
  '/korvel/inventory-transfer': {
    label: 'Stock transfers',
    accent: '#EFA437',
    image: menuPictures.inventory,
  },
  '/korvel/stock-count': { label: 'Stock Count', accent: '#EFA437', image: menuPictures.inventory },
  '/korvel/purchase-orders': {
    label: 'Purchase Orders',
    accent: '#FB9C3B',
    image: menuPictures.purchase_order,
  },
  '/korvel/customers': { label: 'Customers', accent: '#0F8B85', image: menuPictures.customer },
  '/korvel/loyalty': { label: 'Loyalty', accent: '#0F8B85', image: menuPictures.customer },
  '/korvel/membership': { label: 'Membership', accent: '#0F8B85', image: menuPictures.customer },
  '/korvel/bills': { label: 'Bills', accent: '#5B4BC4', image: menuPictures.bills },
  '/korvel/expenses': { label: 'Expenses', accent: '#EA580C', image: menuPictures.expenses },
  '/korvel/cash': { label: 'Payment', accent: '#059669', image: menuPictures.cash },
  '/korvel/credit': { label: 'Credit', accent: '#DC2626', image: menuPictures.credit },
  '/korvel/payroll': { label: 'Payroll', accent: '#2563EB', image: menuPictures.payroll },
  '/korvel/reports': { label: 'Reports', accent: '#6D28D9', image: menuPictures.reports },
  '/korvel/timeline': { label: 'Timeline Audit', accent: '#0D9488', image: menuPictures.timeline_audit },
  '/korvel/attendance': { label: 'Attendance', accent: '#0D9488', image: menuPictures.attendance },
  '/korvel/accessories': { label: 'Accessories', accent: '#3B82F6', image: menuPictures.accessories },
  '/korvel/roles': { label: 'Roles', accent: '#2563EB', image: menuPictures.roles },
  '/korvel/settings': { label: 'Settings', accent: '#2563EB', image: menuPictures.settings },
  '/korvel/learning-center': { label: 'Support Hub', accent: '#D97706', image: menuPictures.learning_hub },
  '/korvel/notifications': { label: 'Notifications', accent: '#2563EB', image: menuPictures.transactions },
  '/korvel/online-store': { label: 'Korvel Online', accent: '#0F766E', image: menuPictures.pos },
};

export function getKorvelRouteVisual(path?: string | null): RouteVisual {
  const route = cleanKorvelRoute(path);
  return visuals[route] ?? { label: getKorvelMenuLabelForRoute(route) ?? 'Korvel', accent: '#2F7D79' };
}
