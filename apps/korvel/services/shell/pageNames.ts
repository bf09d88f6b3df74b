import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { VERTICAL_DASHBOARD_BUTTONS } from '@/apps/korvel/services/workspace/verticalDashboardTiles';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage } from './declaredPages';

/** Of pages that no tile leads to. */
const names: Readonly<Partial<Record<string, string>>> = {
  '/korvel/advance-orders': 'Advance Orders',
  '/korvel/catering': 'Catering',
  '/korvel/customer-queue': 'Customer Queue',
  '/korvel/dashboard': 'Home',
  '/korvel/employees': 'Employees & Payroll',
  '/korvel/food-production': 'Batch Production',
  '/korvel/inventory-transfer': 'Stock transfers',
  '/korvel/login-activity': 'Login Activity',
  '/korvel/loyalty': 'Loyalty',
  '/korvel/membership': 'Membership',
  '/korvel/menu': 'Menu & Recipes',
  '/korvel/notifications': 'Notifications',
  '/korvel/online-store': 'Online Store',
  '/korvel/operations': 'Daily workspace',
  '/korvel/pos-monitoring': 'Live Monitoring',
  '/korvel/pos-terminals': 'POS Terminals',
  '/korvel/preparation': 'Preparation Queue',
  '/korvel/products': 'Products',
  '/korvel/receipts': 'Files & Receipts',
  '/korvel/rider-dispatch': 'Rider Dispatch',
  '/korvel/stock-count': 'Stock Count',
  '/korvel/supply-trail': 'Supply Trail',
};

/** In the words of a trade that has no tile for them. */
const ownNames: Partial<Record<BusinessVerticalId, typeof names>> = {
  clinic: { '/korvel/customers': 'Patients' },
  resto: { '/korvel/preparation': 'Kitchen Queue' },
  salon: {
    '/korvel/inventory': 'Products & Consumables',
    '/korvel/salon?tab=commissions': 'Services & Commissions',
  },
};

/** The tile that leads to a page; of several, the one that opens it as the route does. */
export function tileOfPage(route: string, vertical: BusinessVerticalId) {
  const tiles = VERTICAL_DASHBOARD_BUTTONS[vertical];
  const page = cleanKorvelRoute(route);
  return (
    tiles.find((tile) => tile.route === route) ?? tiles.find((tile) => cleanKorvelRoute(tile.route) === page)
  );
}

/** What a page is called, on its tile, in the menu, at its head and while it opens: by one name. */
export function pageName(route: string, vertical: BusinessVerticalId): string {
  const page = cleanKorvelRoute(route);
  return (
    ownNames[vertical]?.[route] ??
    tileOfPage(route, vertical)?.label ??
    declaredPage(page)?.title ??
    tileOfPage(page, 'retail')?.label ??
    names[page] ??
    'Korvel'
  );
}
