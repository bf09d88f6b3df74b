import type { ImageRequireSource } from 'react-native';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage } from './declaredPages';

export interface RouteVisual {
  accent: string;
  image?: ImageRequireSource;
}

/** The illustrations of pages. */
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
  tables: require('@/assets/korvel/menu-icons-v2/orders_tables.png'),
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
export type MenuPicture = keyof typeof menuPictures;

/** Of the illustrations that stand for a page. */
const accents: Readonly<Partial<Record<MenuPicture, string>>> = {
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
};
/** A trade's own picture comes before that of all: no waiter's dish stands over a laundry. */
export function pagePicture(route: string, edition?: Edition): MenuPicture | undefined {
  const page = cleanKorvelRoute(route);
  const own = edition?.pagePictures;
  return own?.[route] ?? own?.[page] ?? declaredPage(page)?.picture;
}

export function getKorvelRouteVisual(path?: string | null, edition?: Edition): RouteVisual {
  const route = cleanKorvelRoute(path);
  const { accent, picture } = declaredPage(route) ?? {};
  const shown = pagePicture(route, edition);
  return {
    accent: accent ?? (picture && accents[picture]) ?? '#2F7D79',
    image: shown && menuPictures[shown],
  };
}
