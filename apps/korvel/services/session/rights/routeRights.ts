import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';

/** Of pages that don't declare it themselves: the rights that open them; any one of them does. */
const routeKeys: Readonly<Record<string, readonly PermissionKey[]>> = {
  '/korvel/dashboard': ['dashboard.view'],

  '/korvel/pos': ['pos.use'],
  '/korvel/advance-orders': ['pos.use'],
  '/korvel/catering': ['pos.use'],
  '/korvel/pwa/order-taker': ['pos.use'],
  '/korvel/ot-pair': ['pos.use'],
  '/korvel/preparation': ['pos.use'],
  '/korvel/pwa/kitchen-display': ['pos.use'],
  '/korvel/customer-queue': ['pos.use'],
  '/korvel/rider-dispatch': ['pos.use'],
  '/korvel/operations': ['pos.use', 'customers.manage'],

  '/korvel/transactions': ['transactions.view'],
  '/korvel/receipts': ['transactions.view'],
  '/korvel/cash': ['remittance.submit', 'cash.manage', 'remittance.approve'],
  '/korvel/remittance': ['remittance.submit', 'cash.manage', 'remittance.approve'],
  '/korvel/credit': ['credit.manage'],
  '/korvel/bills': ['bills.manage'],
  '/korvel/expenses': ['expenses.manage'],

  '/korvel/inventory': ['inventory.manage'],
  '/korvel/inventory-transfer': ['inventory.manage'],
  '/korvel/food-production': ['inventory.manage'],
  '/korvel/supply-trail': ['inventory.manage'],
  '/korvel/products': ['products.manage'],
  '/korvel/menu': ['products.manage'],
  '/korvel/salon': ['products.manage'],
  '/korvel/clinic-services': ['products.manage'],
  '/korvel/stock-count': ['stock_count.manage'],

  '/korvel/customers': ['customers.manage'],
  '/korvel/loyalty': ['loyalty.manage'],
  '/korvel/membership': ['membership.manage'],
  '/korvel/clinic': ['customers.manage'],
  '/korvel/clinic-appointments': ['customers.manage', 'attendance.view'],
  '/korvel/online-store': ['customer_experience.manage', 'store_profile.manage'],

  '/korvel/reports': ['reports.view'],
  '/korvel/timeline': ['reports.view'],
  '/korvel/pos-monitoring': ['reports.view'],

  '/korvel/attendance': ['attendance.view', 'attendance.manage'],
  '/korvel/marketplace': ['attendance.view', 'attendance.manage'],
  '/korvel/payroll': ['payroll.view', 'payroll.manage'],
  '/korvel/employees': ['payroll.view', 'payroll.manage'],
  '/korvel/roles': ['roles.manage'],
  '/korvel/login-activity': ['roles.manage'],

  '/korvel/settings': ['settings.manage', 'store_profile.manage'],
  '/korvel/pos-terminals': ['settings.manage'],
  '/korvel/accessories': ['integrations.manage'],
  '/korvel/notifications': ['notifications.view'],
  '/korvel/learning-center': ['learning_hub.view'],
  '/korvel/learn': ['learning_hub.view'],

  // The law-firm edition has no screens here; its links come back to the dashboard.
  '/tovani/cases': ['dashboard.view'],
};

/** A link that opens its screen on an empty form needs the right to add, too. */
const addFormKeys: Readonly<Record<string, PermissionKey>> = {
  '/korvel/inventory': 'products.create',
  '/korvel/products': 'products.create',
  '/korvel/customers': 'customers.add',
};

/** A route that nobody declares opens for nobody. */
export function isRouteAllowedForPermissions(route: string, permissions: readonly string[]): boolean {
  const screen = cleanKorvelRoute(route);
  const page = declaredPage(screen);
  const keys = page?.opens ?? (Object.hasOwn(routeKeys, screen) ? routeKeys[screen] : undefined);
  if (!keys?.some((key) => permissions.includes(key))) return false;
  if (!/[?&](openAdd|add)=1(&|$)/.test(route)) return true;
  const addKey = page ? page.adds : Object.hasOwn(addFormKeys, screen) ? addFormKeys[screen] : undefined;
  return !addKey || permissions.includes(addKey);
}
