import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export type DashboardIcon =
  | 'accessories'
  | 'appointments'
  | 'attendance'
  | 'bills'
  | 'cash'
  | 'consumables'
  | 'credit'
  | 'customer'
  | 'expenses'
  | 'inventory'
  | 'learning_hub'
  | 'members'
  | 'patients'
  | 'payroll'
  | 'pos'
  | 'preparation'
  | 'purchase_order'
  | 'reports'
  | 'roles'
  | 'services'
  | 'settings'
  | 'tables'
  | 'timeline_audit'
  | 'transactions';

/** A tile of the home dashboard. The route may carry a query that picks a tab of its screen. */
export interface DashboardButton {
  label: string;
  route: string;
  icon: DashboardIcon;
}

/** The titles of the dashboard's three summary cards. */
export interface DashboardCopy {
  cashbox: string;
  sales: string;
  activity: string;
}

interface SharedTileLabels {
  credit: string;
  reports: string;
  attendance?: string;
  accessories: string;
  settings: string;
}

/** The twelve tiles behind the five that a vertical has to itself. */
function sharedTiles(labels: SharedTileLabels): readonly DashboardButton[] {
  return [
    { label: 'Bills', route: '/korvel/bills', icon: 'bills' },
    { label: 'Expenses', route: '/korvel/expenses', icon: 'expenses' },
    { label: 'Cashbox', route: '/korvel/cash', icon: 'cash' },
    { label: labels.credit, route: '/korvel/credit', icon: 'credit' },
    { label: 'Employees & Payroll', route: '/korvel/payroll', icon: 'payroll' },
    { label: labels.reports, route: '/korvel/reports', icon: 'reports' },
    { label: 'Timeline Audit', route: '/korvel/timeline', icon: 'timeline_audit' },
    { label: labels.attendance ?? 'Attendance', route: '/korvel/attendance', icon: 'attendance' },
    { label: labels.accessories, route: '/korvel/accessories', icon: 'accessories' },
    { label: 'Roles', route: '/korvel/roles', icon: 'roles' },
    { label: labels.settings, route: '/korvel/settings', icon: 'settings' },
    { label: 'Support Hub', route: '/korvel/learning-center', icon: 'learning_hub' },
  ];
}

export const VERTICAL_DASHBOARD_BUTTONS: Readonly<Record<BusinessVerticalId, readonly DashboardButton[]>> = {
  retail: [
    { label: 'POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Transactions', route: '/korvel/transactions', icon: 'transactions' },
    { label: 'Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Customers', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Credit / Utang',
      reports: 'Reports',
      accessories: 'Accessories',
      settings: 'Settings',
    }),
  ],
  cafe: [
    { label: 'Cafe POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Orders & Tables', route: '/korvel/pos?workspace=tables&parkedTab=unbilled', icon: 'tables' },
    { label: 'Ingredients & Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Customers', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Credit / House Accounts',
      reports: 'Cafe Reports',
      accessories: 'Cafe Equipment',
      settings: 'Cafe Settings',
    }),
  ],
  resto: [
    { label: 'Restaurant POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Orders & Tables', route: '/korvel/pos?workspace=tables&parkedTab=unbilled', icon: 'tables' },
    { label: 'Menu & Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Guests', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Credit / House Accounts',
      reports: 'Restaurant Reports',
      accessories: 'Restaurant Equipment',
      settings: 'Restaurant Settings',
    }),
  ],
  hardware: [
    { label: 'POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Orders Management', route: '/korvel/pos?workspace=tables', icon: 'bills' },
    { label: 'Sales', route: '/korvel/transactions', icon: 'transactions' },
    { label: 'Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Bills', route: '/korvel/bills', icon: 'bills' },
    { label: 'Customers', route: '/korvel/customers', icon: 'customer' },
    { label: 'Purchases', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Expenses', route: '/korvel/expenses', icon: 'expenses' },
    { label: 'Cashbox', route: '/korvel/cash', icon: 'cash' },
    { label: 'Credit / Utang', route: '/korvel/credit', icon: 'credit' },
    { label: 'Employees & Payroll', route: '/korvel/payroll', icon: 'payroll' },
    { label: 'Reports', route: '/korvel/reports', icon: 'reports' },
    { label: 'Timeline Audit', route: '/korvel/timeline', icon: 'timeline_audit' },
    { label: 'Attendance', route: '/korvel/attendance', icon: 'attendance' },
    { label: 'Roles & Access', route: '/korvel/roles', icon: 'roles' },
    { label: 'Settings', route: '/korvel/settings', icon: 'settings' },
    { label: 'Accessories', route: '/korvel/accessories', icon: 'accessories' },
    { label: 'Support Hub', route: '/korvel/learning-center', icon: 'learning_hub' },
  ],
  fitness: [
    { label: 'Fitness POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Bookings & Check-ins', route: '/korvel/operations', icon: 'members' },
    { label: 'Products & Equipment', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Members', route: '/korvel/customers', icon: 'members' },
    ...sharedTiles({
      credit: 'Member Balances',
      reports: 'Reports',
      attendance: 'Member & Staff Attendance',
      accessories: 'Accessories',
      settings: 'Fitness Settings',
    }),
  ],
  clinic: [
    { label: 'POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Appointments & Visits', route: '/korvel/clinic-appointments', icon: 'appointments' },
    { label: 'Medical Supplies', route: '/korvel/inventory', icon: 'consumables' },
    { label: 'Services & Providers', route: '/korvel/clinic-services', icon: 'services' },
    { label: 'Patients', route: '/korvel/clinic', icon: 'patients' },
    ...sharedTiles({
      credit: 'Patient Balances',
      reports: 'Clinic Reports',
      accessories: 'Accessories',
      settings: 'Settings',
    }),
  ],
  laundry: [
    { label: 'Laundry POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Active Orders', route: '/korvel/operations', icon: 'preparation' },
    { label: 'Supplies Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Customers', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Credit / Customer Balance',
      reports: 'Reports',
      accessories: 'Accessories',
      settings: 'Laundry Settings',
    }),
  ],
  salon: [
    { label: 'Salon POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Transaction History', route: '/korvel/transactions', icon: 'transactions' },
    { label: 'Services & Consumables', route: '/korvel/salon?tab=services', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Clients', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Client Balances',
      reports: 'Salon Reports',
      accessories: 'Salon Accessories',
      settings: 'Salon Settings',
    }),
  ],
  duvozoz: [
    { label: 'POS', route: '/korvel/pos', icon: 'pos' },
    { label: 'Transactions', route: '/korvel/transactions', icon: 'transactions' },
    { label: 'Inventory', route: '/korvel/inventory', icon: 'inventory' },
    { label: 'Purchase Orders', route: '/korvel/purchase-orders', icon: 'purchase_order' },
    { label: 'Customers', route: '/korvel/customers', icon: 'customer' },
    ...sharedTiles({
      credit: 'Credit / Utang',
      reports: 'Reports',
      accessories: 'Accessories',
      settings: 'Settings',
    }),
  ],
  lawfirm: [
    { label: 'Case Tracking', route: '/tovani/cases', icon: 'transactions' },
    { label: 'Clients & Parties', route: '/tovani/contacts', icon: 'customer' },
    { label: 'Notarial Register', route: '/tovani/notarial', icon: 'reports' },
    { label: 'Docket Books', route: '/tovani/books', icon: 'inventory' },
    { label: 'Documents & Signer', route: '/tovani/documents', icon: 'accessories' },
    { label: 'Reports & Exports', route: '/tovani/reports', icon: 'reports' },
    { label: 'Settings', route: '/tovani/dashboard', icon: 'settings' },
  ],
};

export const VERTICAL_DASHBOARD_COPY: Readonly<Record<BusinessVerticalId, DashboardCopy>> = {
  retail: { cashbox: 'Actual Cashbox', sales: 'Sales Breakdown', activity: 'Activity Feed' },
  cafe: { cashbox: 'Counter Sales Today', sales: 'Cafe Sales Mix', activity: 'Cafe Activity' },
  resto: { cashbox: 'Settled Bills Today', sales: 'Restaurant Sales Mix', activity: 'Service Activity' },
  hardware: {
    cashbox: 'Sales & Deposits Today',
    sales: 'Hardware Sales Mix',
    activity: 'Fulfillment Activity',
  },
  fitness: { cashbox: 'Collections Today', sales: 'Membership & Sales Mix', activity: 'Member Activity' },
  clinic: { cashbox: 'Collections Today', sales: 'Clinic Billing Mix', activity: 'Appointment Activity' },
  laundry: {
    cashbox: 'Laundry Collections Today',
    sales: 'Service & Supply Mix',
    activity: 'Laundry Activity',
  },
  salon: { cashbox: 'Salon Collections Today', sales: 'Service & Retail Sales', activity: 'Salon Activity' },
  duvozoz: { cashbox: 'Collected Today', sales: 'Duvozoz Sales Mix', activity: 'Duvozoz Activity' },
  lawfirm: { cashbox: 'Open Matters', sales: 'Case Status', activity: 'Firm Activity' },
};
