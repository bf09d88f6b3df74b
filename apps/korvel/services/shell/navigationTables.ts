import { KORVEL_ROLES, type KorvelRole } from '@/apps/korvel/offline/session/records';
import { OWNER_MONITOR_ROUTES } from '@/apps/korvel/services/session/rights/routeAccessRules';
import type { MenuIconName, NavEntry, NavGroup, NavLink } from './navEntry';

/**
 * The owner can widen the rights of every role but the monitoring owner's, which the access gate fixes. So the
 * roles leave out that one alone; what the others see is up to their permissions.
 */
const staffRoles = KORVEL_ROLES.filter((role) => role !== 'owner_monitor');

function rolesOf(route: string): readonly KorvelRole[] {
  return OWNER_MONITOR_ROUTES.has(route) ? KORVEL_ROLES : staffRoles;
}

export function link(label: string, route: string, icon: MenuIconName): NavLink {
  return { kind: 'link', label, route, icon, roles: rolesOf(route) };
}

function group(key: string, label: string, icon: MenuIconName, children: readonly NavLink[]): NavGroup {
  return { kind: 'group', key, label, icon, children };
}

const ordersAndTables = '/korvel/pos?workspace=tables&parkedTab=unbilled';

/** The menu in the words of a shop; the other verticals rename, leave out and add. */
export const BASE_NAV_TREE: readonly NavEntry[] = [
  link('Dashboard', '/korvel/dashboard', 'Home'),
  link('Sell', '/korvel/pos', 'ShoppingCart'),
  link('Operations', '/korvel/operations', 'Layers'),
  group('money', 'Sales & Cash', 'Wallet', [
    link('Transactions', '/korvel/transactions', 'BarChart2'),
    link('Payment / Cashbox', '/korvel/cash', 'Wallet'),
    link('Credit / Utang', '/korvel/credit', 'CreditCard'),
    link('Bills', '/korvel/bills', 'Receipt'),
    link('Expenses', '/korvel/expenses', 'ExpenseLedger'),
    link('Files & Receipts', '/korvel/receipts', 'ScrollText'),
  ]),
  group('inventory', 'Inventory', 'Boxes', [
    link('Stock List', '/korvel/inventory', 'Boxes'),
    link('Products', '/korvel/products', 'Layers'),
    link('Stock Count', '/korvel/stock-count', 'ClipboardList'),
  ]),
  link('Purchase Orders', '/korvel/purchase-orders', 'Truck'),
  group('customers', 'Customers', 'Users', [
    link('Customer List', '/korvel/customers', 'Users'),
    link('Loyalty', '/korvel/loyalty', 'Star'),
    link('Membership', '/korvel/membership', 'TeamBadge'),
  ]),
  group('reports', 'Reports', 'BarChart2', [
    link('Business Reports', '/korvel/reports', 'BarChart2'),
    link('Live Monitoring', '/korvel/pos-monitoring', 'Home'),
    link('Timeline Audit', '/korvel/timeline', 'ScrollText'),
    link('Login Activity', '/korvel/login-activity', 'Clock'),
  ]),
  group('team', 'Team', 'TeamBadge', [
    link('Payroll', '/korvel/payroll', 'TeamBadge'),
    link('Attendance', '/korvel/attendance', 'Clock'),
    link('Roles & Access', '/korvel/roles', 'Users'),
  ]),
  group('setup', 'Store Setup', 'Settings', [
    link('Settings', '/korvel/settings', 'Settings'),
    link('Accessories', '/korvel/accessories', 'Receipt'),
    link('POS Terminals', '/korvel/pos-terminals', 'CreditCard'),
    link('Online Store', '/korvel/online-store', 'ShoppingCart'),
  ]),
  link('Support Hub', '/korvel/learning-center', 'GraduationCap'),
];

/** Links after "Sell". */
export const VERTICAL_NAV_INSERTS: Readonly<Partial<Record<string, readonly NavLink[]>>> = {
  cafe: [
    link('Orders & Tables', ordersAndTables, 'ClipboardList'),
    link('Preparation Queue', '/korvel/preparation', 'Clock'),
    link('Menu & Recipes', '/korvel/menu', 'ScrollText'),
    link('Batch Production', '/korvel/food-production', 'FlaskConical'),
    link('Supply Trail', '/korvel/supply-trail', 'Layers'),
    link('Catering', '/korvel/catering', 'Star'),
    link('Rider Dispatch', '/korvel/rider-dispatch', 'Truck'),
  ],
  resto: [
    link('Kitchen Queue', '/korvel/preparation', 'Clock'),
    link('Menu & Recipes', '/korvel/menu', 'ScrollText'),
    link('Batch Production', '/korvel/food-production', 'FlaskConical'),
    link('Supply Trail', '/korvel/supply-trail', 'Layers'),
    link('Catering', '/korvel/catering', 'Star'),
    link('Rider Dispatch', '/korvel/rider-dispatch', 'Truck'),
  ],
  clinic: [
    link('Appointments & Visits', '/korvel/clinic-appointments', 'Clock'),
    link('Patients', '/korvel/clinic', 'Users'),
    link('Services & Providers', '/korvel/clinic-services', 'FlaskConical'),
  ],
  salon: [link('Services & Consumables', '/korvel/salon?tab=services', 'FlaskConical')],
};

export const HARDWARE_NAV: readonly NavLink[] = [
  link('Dashboard', '/korvel/dashboard', 'Home'),
  link('Hardware POS', '/korvel/pos', 'ShoppingCart'),
  link('Orders Management', '/korvel/pos?workspace=tables', 'ClipboardList'),
  link('Sales', '/korvel/transactions', 'BarChart2'),
  link('Inventory & Units', '/korvel/inventory', 'Boxes'),
  link('Bills', '/korvel/bills', 'Receipt'),
  link('Customers & Suppliers', '/korvel/customers', 'Users'),
  link('Purchases', '/korvel/purchase-orders', 'Truck'),
  link('Expenses', '/korvel/expenses', 'ExpenseLedger'),
  link('Payments', '/korvel/cash', 'Wallet'),
  link('Credit / Utang', '/korvel/credit', 'CreditCard'),
  link('Payroll', '/korvel/payroll', 'TeamBadge'),
  link('Reports', '/korvel/reports', 'BarChart2'),
  link('Timeline Audit', '/korvel/timeline', 'ScrollText'),
  link('Attendance', '/korvel/attendance', 'Clock'),
  link('Roles & Access', '/korvel/roles', 'TeamBadge'),
  link('Settings', '/korvel/settings', 'Settings'),
  link('Hardware Settings', '/korvel/accessories', 'Settings'),
  link('Support Hub', '/korvel/learning-center', 'GraduationCap'),
];

type LabelTable = Readonly<Partial<Record<string, string>>>;

const clinicLabels: LabelTable = {
  Sell: 'Clinic Checkout',
  Inventory: 'Consumables Inventory',
  Reports: 'Clinic Reports',
  'Store Setup': 'Clinic Setup',
};

const verticalLabels: Readonly<Partial<Record<string, LabelTable>>> = {
  cafe: {
    Sell: 'Counter POS',
    Inventory: 'Ingredients & Stock',
    Reports: 'Cafe Reports',
    'Store Setup': 'Cafe Setup',
  },
  resto: {
    Sell: 'Restaurant POS',
    Operations: 'Tables & Service',
    Inventory: 'Ingredients & Stock',
    Customers: 'Guests',
    Reports: 'Restaurant Reports',
    'Store Setup': 'Restaurant Setup',
  },
  fitness: {
    Sell: 'Fitness POS',
    Operations: 'Members & Entitlements',
    Inventory: 'Merchandise',
    Customers: 'Members',
    Reports: 'Fitness Reports',
    'Store Setup': 'Fitness Setup',
  },
  laundry: {
    Sell: 'Laundry POS',
    Operations: 'Orders & Processing',
    Inventory: 'Supplies Inventory',
    Customers: 'Laundry Customers',
    Reports: 'Laundry Reports',
    'Store Setup': 'Laundry Setup',
  },
  salon: {
    Sell: 'Salon POS',
    Operations: 'Services & Commissions',
    Inventory: 'Products & Consumables',
    Customers: 'Clients',
    Reports: 'Salon Reports',
    Team: 'Payroll & Commissions',
    'Store Setup': 'Salon Setup',
  },
};

/** A vertical without words of its own speaks as the clinic does. */
export function labelsOfVertical(vertical: string): LabelTable {
  return verticalLabels[vertical] ?? clinicLabels;
}

/** The salon has no daily workspace; what it does beside the counter is paid by commission. */
export const VERTICAL_NAV_ROUTES: Readonly<Partial<Record<string, LabelTable>>> = {
  salon: { Operations: '/korvel/salon?tab=commissions' },
};

export const HIDDEN_NAV_LABELS: Readonly<Partial<Record<string, readonly string[]>>> = {
  retail: ['Operations'],
  duvozoz: ['Operations'],
  cafe: ['Operations'],
  fitness: ['Purchase Orders'],
  clinic: ['Operations', 'Purchase Orders', 'Customers'],
};

/** Withdrawn from a device that may not sell; a query changes nothing about that. */
export const POS_ROUTES: ReadonlySet<string> = new Set([
  '/korvel/pos',
  '/korvel/advance-orders',
  '/korvel/pwa/order-taker',
]);

const counterRoutes = ['/korvel/advance-orders', '/korvel/receipts'];

/** Routes beyond the menu, opened from inside other screens. */
export const ROLE_EXTRA_ROUTES: Partial<Record<KorvelRole, readonly string[]>> = {
  owner: [...counterRoutes, '/korvel/products', '/korvel/pos-monitoring', '/korvel/login-activity'],
  super_admin: [...counterRoutes, '/korvel/products', '/korvel/pos-monitoring', '/korvel/login-activity'],
  branch_sales_manager: [...counterRoutes, '/korvel/products'],
  cashier: counterRoutes,
  customer_service: counterRoutes,
};

export const SHARED_ALLOWED_ROUTES: readonly string[] = ['/korvel/notifications', '/korvel/learning-center'];
