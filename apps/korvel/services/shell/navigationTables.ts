import { KORVEL_ROLES, type KorvelRole } from '@/apps/korvel/offline/session/records';
import { OWNER_MONITOR_ROUTES } from '@/apps/korvel/services/session/rights/routeAccessRules';
import type { MenuIconName, UnnamedEntry, UnnamedGroup, UnnamedLink } from './navEntry';

/**
 * The owner can widen the rights of every role but the monitoring owner's, which the access gate fixes. So the
 * roles leave out that one alone; what the others see is up to their permissions.
 */
const staffRoles = KORVEL_ROLES.filter((role) => role !== 'owner_monitor');

function rolesOf(route: string): readonly KorvelRole[] {
  return OWNER_MONITOR_ROUTES.has(route) ? KORVEL_ROLES : staffRoles;
}

export function link(route: string, icon: MenuIconName): UnnamedLink {
  return { kind: 'link', route, icon, roles: rolesOf(route) };
}

function group(
  key: string,
  label: string | undefined,
  icon: MenuIconName,
  children: readonly UnnamedLink[],
): UnnamedGroup {
  return { kind: 'group', key, label, icon, children };
}

const ordersAndTables = '/korvel/pos?workspace=tables&parkedTab=unbilled';

/** The menu of a shop; the other verticals leave out and add. */
export const BASE_NAV_TREE: readonly UnnamedEntry[] = [
  link('/korvel/dashboard', 'Home'),
  link('/korvel/pos', 'ShoppingCart'),
  link('/korvel/operations', 'Layers'),
  group('money', 'Sales & Cash', 'Wallet', [
    link('/korvel/transactions', 'BarChart2'),
    link('/korvel/cash', 'Wallet'),
    link('/korvel/credit', 'CreditCard'),
    link('/korvel/bills', 'Receipt'),
    link('/korvel/expenses', 'ExpenseLedger'),
    link('/korvel/receipts', 'ScrollText'),
  ]),
  group('inventory', undefined, 'Boxes', [
    link('/korvel/inventory', 'Boxes'),
    link('/korvel/products', 'Layers'),
    link('/korvel/stock-count', 'ClipboardList'),
  ]),
  link('/korvel/purchase-orders', 'Truck'),
  group('customers', undefined, 'Users', [
    link('/korvel/customers', 'Users'),
    link('/korvel/loyalty', 'Star'),
    link('/korvel/membership', 'TeamBadge'),
  ]),
  group('reports', undefined, 'BarChart2', [
    link('/korvel/reports', 'BarChart2'),
    link('/korvel/pos-monitoring', 'Home'),
    link('/korvel/timeline', 'ScrollText'),
    link('/korvel/login-activity', 'Clock'),
  ]),
  group('team', 'Team', 'TeamBadge', [
    link('/korvel/payroll', 'TeamBadge'),
    link('/korvel/attendance', 'Clock'),
    link('/korvel/roles', 'Users'),
  ]),
  group('setup', 'Store Setup', 'Settings', [
    link('/korvel/settings', 'Settings'),
    link('/korvel/accessories', 'Receipt'),
    link('/korvel/pos-terminals', 'CreditCard'),
    link('/korvel/online-store', 'ShoppingCart'),
  ]),
  link('/korvel/learning-center', 'GraduationCap'),
];

/** Links after the till. */
export const VERTICAL_NAV_INSERTS: Readonly<Partial<Record<string, readonly UnnamedLink[]>>> = {
  cafe: [
    link(ordersAndTables, 'ClipboardList'),
    link('/korvel/preparation', 'Clock'),
    link('/korvel/menu', 'ScrollText'),
    link('/korvel/food-production', 'FlaskConical'),
    link('/korvel/supply-trail', 'Layers'),
    link('/korvel/catering', 'Star'),
    link('/korvel/rider-dispatch', 'Truck'),
  ],
  resto: [
    link('/korvel/preparation', 'Clock'),
    link('/korvel/menu', 'ScrollText'),
    link('/korvel/food-production', 'FlaskConical'),
    link('/korvel/supply-trail', 'Layers'),
    link('/korvel/catering', 'Star'),
    link('/korvel/rider-dispatch', 'Truck'),
  ],
  clinic: [
    link('/korvel/clinic-appointments', 'Clock'),
    link('/korvel/clinic', 'Users'),
    link('/korvel/clinic-services', 'FlaskConical'),
  ],
  salon: [link('/korvel/salon?tab=services', 'FlaskConical')],
};

export const HARDWARE_NAV: readonly UnnamedLink[] = [
  link('/korvel/dashboard', 'Home'),
  link('/korvel/pos', 'ShoppingCart'),
  link('/korvel/pos?workspace=tables', 'ClipboardList'),
  link('/korvel/transactions', 'BarChart2'),
  link('/korvel/inventory', 'Boxes'),
  link('/korvel/bills', 'Receipt'),
  link('/korvel/customers', 'Users'),
  link('/korvel/purchase-orders', 'Truck'),
  link('/korvel/expenses', 'ExpenseLedger'),
  link('/korvel/cash', 'Wallet'),
  link('/korvel/credit', 'CreditCard'),
  link('/korvel/payroll', 'TeamBadge'),
  link('/korvel/reports', 'BarChart2'),
  link('/korvel/timeline', 'ScrollText'),
  link('/korvel/attendance', 'Clock'),
  link('/korvel/roles', 'TeamBadge'),
  link('/korvel/settings', 'Settings'),
  link('/korvel/accessories', 'Settings'),
  link('/korvel/learning-center', 'GraduationCap'),
];

/** What the group of the settings is called in a trade. */
export const SETUP_LABELS: Readonly<Partial<Record<string, string>>> = {
  cafe: 'Cafe Setup',
  resto: 'Restaurant Setup',
  fitness: 'Fitness Setup',
  clinic: 'Clinic Setup',
  laundry: 'Laundry Setup',
  salon: 'Salon Setup',
};

/** In place of the daily workspace: a restaurant's are its tables, a salon's what is paid by commission. */
export const VERTICAL_NAV_ROUTES: Readonly<Partial<Record<string, Readonly<Record<string, string>>>>> = {
  resto: { '/korvel/operations': ordersAndTables },
  salon: { '/korvel/operations': '/korvel/salon?tab=commissions' },
};

/** Links by their route, groups by their key. */
export const HIDDEN_NAV_ENTRIES: Readonly<Partial<Record<string, readonly string[]>>> = {
  retail: ['/korvel/operations'],
  duvozoz: ['/korvel/operations'],
  cafe: ['/korvel/operations'],
  fitness: ['/korvel/purchase-orders'],
  clinic: ['/korvel/operations', '/korvel/purchase-orders', 'customers'],
};
