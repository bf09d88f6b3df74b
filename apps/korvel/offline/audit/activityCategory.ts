export const ACTIVITY_CATEGORIES = [
  'sales',
  'inventory',
  'product',
  'purchase',
  'customer',
  'user',
  'approval',
] as const;
/** What an owner looks for together, whichever record tells of it. */
export type ActivityCategory = (typeof ACTIVITY_CATEGORIES)[number];

const OF_MODULES: Readonly<Partial<Record<string, ActivityCategory>>> = {
  POS: 'sales',
  Transactions: 'sales',
  Orders: 'sales',
  Kitchen: 'sales',
  Cash: 'sales',
  // Of the drawer, to the owner.
  payment: 'sales',
  Inventory: 'inventory',
  Products: 'product',
  Menu: 'product',
  'Purchase Orders': 'purchase',
  Bills: 'purchase',
  Expenses: 'purchase',
  Customers: 'customer',
  Appointments: 'customer',
  Members: 'customer',
  // Only in what the cloud counts.
  Receipts: 'sales',
  Utang: 'customer',
  'Customer records': 'customer',
  Attendance: 'user',
  Employees: 'user',
  Payroll: 'user',
  payroll: 'user',
  'Retail POS': 'user',
  'Roles & Permissions': 'user',
  Settings: 'user',
  Files: 'user',
  'Support Hub': 'user',
  Security: 'approval',
};

/** What nobody has placed is looked at by whoever looks for trouble. */
export const categoryOfModule = (module: string): ActivityCategory => OF_MODULES[module] ?? 'approval';

/** What the cloud is asked for: it knows an entry by its module alone. */
export const modulesOf = (categories: readonly ActivityCategory[]): string[] =>
  Object.entries(OF_MODULES).flatMap(([module, category]) =>
    category && categories.includes(category) ? module : [],
  );

/** Of the branch's sums: what its trail tells. */
export const trailPart = (category: ActivityCategory): string => `told:${category}`;
