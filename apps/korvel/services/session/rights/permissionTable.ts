import { PERMISSION_KEYS, type PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';

/** What everyone who signs in for work needs. */
const everyStaffMember: readonly PermissionKey[] = [
  'dashboard.view',
  'attendance.view',
  'learning_hub.view',
  'notifications.view',
];

/** Rights that change who may do what, or how the business itself is set up. */
const ownersAlone: ReadonlySet<PermissionKey> = new Set([
  'payroll.approve',
  'payroll.manage',
  'roles.manage',
  'settings.manage',
  'store_profile.manage',
]);

interface RoleDefaults {
  permissions: readonly PermissionKey[];
  landingRoute: string;
}

const roleDefaults: Readonly<Record<KorvelRole, RoleDefaults>> = {
  owner: { permissions: PERMISSION_KEYS, landingRoute: '/korvel/dashboard' },
  super_admin: { permissions: PERMISSION_KEYS, landingRoute: '/korvel/dashboard' },
  owner_monitor: { permissions: ['reports.view', 'payroll.view'], landingRoute: '/korvel/pos-monitoring' },
  branch_sales_manager: {
    permissions: PERMISSION_KEYS.filter((key) => !ownersAlone.has(key)),
    landingRoute: '/korvel/dashboard',
  },
  cashier: {
    permissions: [
      ...everyStaffMember,
      'pos.use',
      'transactions.view',
      'customers.manage',
      'customers.add',
      'loyalty.manage',
      'credit.manage',
      'remittance.submit',
      'integrations.manage',
    ],
    landingRoute: '/korvel/pos',
  },
  customer_service: {
    permissions: [
      ...everyStaffMember,
      'pos.use',
      'customers.manage',
      'customers.add',
      'loyalty.manage',
      'membership.manage',
      'customer_experience.manage',
    ],
    landingRoute: '/korvel/customers',
  },
  vertical_operator: {
    permissions: [...everyStaffMember, 'customers.manage'],
    landingRoute: '/korvel/dashboard',
  },
  schedule_supervisor: { permissions: everyStaffMember, landingRoute: '/korvel/clinic-appointments' },
};

/** A route of the business app → the rights that open it; any one of them does. */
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
  '/korvel/purchase-orders': ['purchase_orders.manage'],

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
  '/korvel/purchase-orders': 'purchase_orders.create',
  '/korvel/customers': 'customers.add',
};

/** A role's rights where the owner has not changed them. A role that is not known has none. */
export function getKorvelPermissions(role: KorvelRole): readonly PermissionKey[] {
  return Object.hasOwn(roleDefaults, role) ? roleDefaults[role].permissions : [];
}

export function getKorvelLandingRoute(role: KorvelRole): string {
  return Object.hasOwn(roleDefaults, role) ? roleDefaults[role].landingRoute : '/korvel/login';
}

/** A route that the table does not name opens for nobody. */
export function isRouteAllowedForPermissions(route: string, permissions: readonly string[]): boolean {
  const screen = cleanKorvelRoute(route);
  const keys = Object.hasOwn(routeKeys, screen) ? routeKeys[screen] : undefined;
  if (!keys?.some((key) => permissions.includes(key))) return false;
  const opensAddForm = /[?&](openAdd|add)=1(&|$)/.test(route);
  const addKey = opensAddForm && Object.hasOwn(addFormKeys, screen) ? addFormKeys[screen] : undefined;
  return !addKey || permissions.includes(addKey);
}
