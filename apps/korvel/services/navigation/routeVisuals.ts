import type { ImageRequireSource } from 'react-native';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';
import { type MenuPicture, menuPictures } from '@/apps/korvel/services/shell/menuPictures';

export interface RouteVisual {
  accent: string;
  image?: ImageRequireSource;
}

/** The colours of the illustrations that stand for a page. */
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
