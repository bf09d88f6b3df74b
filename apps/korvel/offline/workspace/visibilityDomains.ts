/** The kinds of data that one branch may be allowed to see of another. */
export const WORKSPACE_VISIBILITY_DOMAINS = [
  { key: 'dashboard', label: 'Dashboard' },
  { key: 'sales', label: 'Sales' },
  { key: 'bills', label: 'Bills' },
  { key: 'expenses', label: 'Expenses' },
  { key: 'remittance', label: 'Remittance' },
  { key: 'payroll', label: 'Payroll' },
  { key: 'attendance', label: 'Attendance' },
  { key: 'inventory', label: 'Inventory' },
  { key: 'transfers', label: 'Transfers' },
  { key: 'customers', label: 'Customers' },
  { key: 'purchases', label: 'Purchases' },
  { key: 'credit', label: 'Credit / Utang' },
  { key: 'reports', label: 'Reports' },
  { key: 'employees', label: 'Employees' },
  { key: 'timeline', label: 'Timeline Audit' },
  { key: 'roles', label: 'Roles & Access' },
] as const;

export type WorkspaceVisibilityDomain = (typeof WORKSPACE_VISIBILITY_DOMAINS)[number]['key'];
