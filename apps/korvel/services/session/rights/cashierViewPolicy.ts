import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';

export const CASHIER_VIEW_SCREEN_LABELS = {
  dashboard: 'Home',
  pos: 'POS',
  transactions: 'Transactions (view)',
  inventory: 'Inventory — add products',
  purchaseOrders: 'Purchase Orders — add',
  customers: 'Customers — add + points',
  bills: 'Bills — add',
  expenses: 'Expenses — add',
  credit: 'Credit / Utang — add',
  cash: 'Cashbox',
  attendance: 'Attendance — add',
  accessories: 'Accessories',
  learningHub: 'Support Hub',
  notifications: 'Notifications',
  reports: 'Reports & Timeline Audit',
  payroll: 'Employees & Payroll',
  roles: 'Roles',
  settings: 'Settings',
} as const;

export const CASHIER_VIEW_ACTION_LABELS = {
  inventoryEdit: 'Allow editing/deleting inventory',
  purchaseOrderDelete: 'Allow deleting purchase orders',
  customerDelete: 'Allow deleting customers',
  billDelete: 'Allow deleting bills',
  expenseDelete: 'Allow deleting expenses',
  creditModify: 'Allow editing/deleting utang balances',
  attendanceEdit: 'Allow editing attendance records',
  cashFullAccess: 'Allow full cashbox (not only remittance)',
  actualCashboxVisible: 'Show Actual Cashbox amount on cashier dashboard',
} as const;

export type CashierViewScreenKey = keyof typeof CASHIER_VIEW_SCREEN_LABELS;
export type CashierViewActionKey = keyof typeof CASHIER_VIEW_ACTION_LABELS;

/** The screens and deeds that the owner leaves to counter staff on this device. */
export type CashierViewPolicy = Record<CashierViewScreenKey | CashierViewActionKey, boolean>;

export const CASHIER_VIEW_SCREEN_KEYS = Object.keys(CASHIER_VIEW_SCREEN_LABELS) as CashierViewScreenKey[];
export const CASHIER_VIEW_ACTION_KEYS = Object.keys(CASHIER_VIEW_ACTION_LABELS) as CashierViewActionKey[];

export const CASHIER_VIEW_SENSITIVE_SCREENS: readonly CashierViewScreenKey[] = [
  'notifications',
  'reports',
  'payroll',
  'roles',
  'settings',
];

export const DEFAULT_CASHIER_VIEW_POLICY: Readonly<CashierViewPolicy> = {
  dashboard: true,
  pos: true,
  transactions: true,
  inventory: true,
  purchaseOrders: true,
  customers: true,
  bills: false,
  expenses: true,
  credit: true,
  cash: true,
  attendance: true,
  accessories: true,
  learningHub: false,
  notifications: false,
  reports: false,
  payroll: false,
  roles: false,
  settings: false,
  inventoryEdit: false,
  purchaseOrderDelete: false,
  customerDelete: false,
  billDelete: false,
  expenseDelete: false,
  creditModify: false,
  attendanceEdit: false,
  cashFullAccess: false,
  actualCashboxVisible: false,
};

const screenGrants: Readonly<Record<CashierViewScreenKey, readonly PermissionKey[]>> = {
  dashboard: ['dashboard.view'],
  pos: ['pos.use'],
  transactions: ['transactions.view'],
  inventory: ['inventory.manage', 'products.manage', 'products.create'],
  purchaseOrders: ['purchase_orders.manage', 'purchase_orders.create'],
  customers: [
    'customers.manage',
    'customers.add',
    'loyalty.manage',
    'membership.manage',
    'customer_experience.manage',
    clinicRights.view,
    clinicRights.manage,
    clinicRights.everyPatient,
  ],
  bills: ['bills.manage'],
  expenses: ['expenses.manage'],
  credit: ['credit.manage'],
  cash: ['remittance.submit'],
  attendance: ['attendance.view', 'attendance.manage'],
  accessories: ['integrations.manage'],
  learningHub: ['learning_hub.view'],
  notifications: ['notifications.view'],
  reports: ['reports.view'],
  payroll: ['payroll.view'],
  roles: ['roles.manage'],
  settings: ['settings.manage', 'store_profile.manage'],
};

/** A screen → the action that widens its rights, and by what. */
const widenedGrants: Readonly<
  Partial<Record<CashierViewScreenKey, { action: CashierViewActionKey; grants: readonly PermissionKey[] }>>
> = {
  inventory: {
    action: 'inventoryEdit',
    grants: ['products.edit', 'products.archive', 'inventory.adjust', 'stock_count.manage'],
  },
  cash: { action: 'cashFullAccess', grants: ['cash.manage', 'remittance.approve'] },
};

export function derivePermissionsFromPolicy(policy: Readonly<CashierViewPolicy>): PermissionKey[] {
  return CASHIER_VIEW_SCREEN_KEYS.filter((screen) => policy[screen]).flatMap((screen) => {
    const wider = widenedGrants[screen];
    return wider && policy[wider.action] ? [...screenGrants[screen], ...wider.grants] : screenGrants[screen];
  });
}

/**
 * The deeds that counter staff may do to records that are already there, in a screen that is left to them.
 */
const actionGrants: Readonly<
  Partial<Record<CashierViewActionKey, { screen: CashierViewScreenKey; grant: PermissionKey }>>
> = {
  purchaseOrderDelete: { screen: 'purchaseOrders', grant: 'purchase_orders.delete' },
  customerDelete: { screen: 'customers', grant: 'customers.delete' },
  billDelete: { screen: 'bills', grant: 'bills.delete' },
  expenseDelete: { screen: 'expenses', grant: 'expenses.delete' },
  creditModify: { screen: 'credit', grant: 'credit.edit' },
  attendanceEdit: { screen: 'attendance', grant: 'attendance.edit' },
  actualCashboxVisible: { screen: 'dashboard', grant: 'cash.view_actual' },
};

export function deriveActionRightsFromPolicy(policy: Readonly<CashierViewPolicy>): PermissionKey[] {
  return CASHIER_VIEW_ACTION_KEYS.flatMap((action) => {
    const { screen, grant } = actionGrants[action] ?? {};
    return screen && grant && policy[action] && policy[screen] ? [grant] : [];
  });
}

/** The deeds that screens leave out or lock while Cashier View is on. */
export interface CashierViewActions {
  canEditInventory: boolean;
  canTransferInventory: boolean;
  canDeletePurchaseOrder: boolean;
  canDeleteCustomer: boolean;
  canDeleteBill: boolean;
  canDeleteExpense: boolean;
  canModifyCredit: boolean;
  canEditAttendance: boolean;
  cashRemittanceOnly: boolean;
  showActualCashbox: boolean;
}

export function deriveActionsFromPolicy(policy: Readonly<CashierViewPolicy>): CashierViewActions {
  return {
    canEditInventory: policy.inventoryEdit,
    canTransferInventory: policy.inventory,
    canDeletePurchaseOrder: policy.purchaseOrderDelete,
    canDeleteCustomer: policy.customerDelete,
    canDeleteBill: policy.billDelete,
    canDeleteExpense: policy.expenseDelete,
    canModifyCredit: policy.creditModify,
    canEditAttendance: policy.attendanceEdit,
    cashRemittanceOnly: !policy.cashFullAccess,
    showActualCashbox: policy.actualCashboxVisible,
  };
}

/** Takes over the flags that are known, and the defaults for all others. */
export function normalizePolicy(given: unknown): CashierViewPolicy {
  const flags = (typeof given === 'object' && given ? given : {}) as Readonly<Record<string, unknown>>;
  const policy = { ...DEFAULT_CASHIER_VIEW_POLICY };
  for (const key of Object.keys(policy) as Array<keyof CashierViewPolicy>) {
    const flag = flags[key];
    if (typeof flag === 'boolean') policy[key] = flag;
  }
  return policy;
}
