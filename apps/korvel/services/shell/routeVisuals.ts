import type { ImageRequireSource } from 'react-native';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage } from './declaredPages';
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

/** Of the illustrations that stand for a page. */
const accents = {
  accessories: '#3B82F6',
  attendance: '#0D9488',
  bills: '#5B4BC4',
  cash: '#059669',
  credit: '#DC2626',
  customer: '#0F8B85',
  expenses: '#EA580C',
  inventory: '#EFA437',
  learning_hub: '#D97706',
  payroll: '#2563EB',
  pos: '#30B69F',
  purchase_order: '#FB9C3B',
  reports: '#6D28D9',
  roles: '#2563EB',
  settings: '#2563EB',
  timeline_audit: '#0D9488',
  transactions: '#0F766E',
} as const satisfies Partial<Record<keyof typeof menuPictures, string>>;
export type PagePicture = keyof typeof accents;

const look = (label: string, picture: PagePicture): RouteVisual => ({
  label,
  accent: accents[picture],
  image: menuPictures[picture],
});

/** Of pages that don't declare it themselves. */
const visuals: Readonly<Partial<Record<string, RouteVisual>>> = {
  '/korvel/dashboard': { label: 'Dashboard', accent: '#14B8A6' },
  '/korvel/pos': look('POS', 'pos'),
  '/korvel/transactions': look('Transactions', 'transactions'),
  '/korvel/inventory': look('Inventory', 'inventory'),
  '/korvel/products': look('Products', 'inventory'),
  '/korvel/menu': { label: 'Menu & Recipes', accent: '#7C3AED' },
  '/korvel/preparation': { label: 'Preparation Queue', accent: '#0F766E' },
  '/korvel/supply-trail': { label: 'Supply Trail', accent: '#0F766E', image: menuPictures.inventory },
  '/korvel/food-production': { label: 'Batch Production', accent: '#D97706', image: menuPictures.inventory },
  '/korvel/rider-dispatch': { label: 'Rider Dispatch', accent: '#2563EB', image: menuPictures.transactions },
  '/korvel/operations': { label: 'Orders & Tables', accent: '#F97316', image: menuPictures.orders_tables },
  '/korvel/inventory-transfer': look('Stock transfers', 'inventory'),
  '/korvel/stock-count': look('Stock Count', 'inventory'),
  '/korvel/customers': look('Customers', 'customer'),
  '/korvel/loyalty': look('Loyalty', 'customer'),
  '/korvel/membership': look('Membership', 'customer'),
  '/korvel/bills': look('Bills', 'bills'),
  '/korvel/expenses': look('Expenses', 'expenses'),
  '/korvel/cash': look('Payment', 'cash'),
  '/korvel/credit': look('Credit', 'credit'),
  '/korvel/payroll': look('Payroll', 'payroll'),
  '/korvel/reports': look('Reports', 'reports'),
  '/korvel/timeline': look('Timeline Audit', 'timeline_audit'),
  '/korvel/attendance': look('Attendance', 'attendance'),
  '/korvel/accessories': look('Accessories', 'accessories'),
  '/korvel/roles': look('Roles', 'roles'),
  '/korvel/settings': look('Settings', 'settings'),
  '/korvel/learning-center': look('Support Hub', 'learning_hub'),
  '/korvel/notifications': { label: 'Notifications', accent: '#2563EB', image: menuPictures.transactions },
  '/korvel/online-store': { label: 'Korvel Online', accent: '#0F766E', image: menuPictures.pos },
};

export function getKorvelRouteVisual(path?: string | null): RouteVisual {
  const route = cleanKorvelRoute(path);
  const page = declaredPage(route);
  if (page) return look(page.title, page.picture);
  return visuals[route] ?? { label: getKorvelMenuLabelForRoute(route) ?? 'Korvel', accent: '#2F7D79' };
}
