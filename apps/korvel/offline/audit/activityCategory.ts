export const ACTIVITY_CATEGORIES = [
  'sales',
  'inventory',
  'product',
  'purchase',
  'customer',
  'user',
  'approval',
] as const;
/** The groups that an owner looks for, whichever record tells of an event. */
export type ActivityCategory = (typeof ACTIVITY_CATEGORIES)[number];

const OF_MODULES: Readonly<Partial<Record<string, ActivityCategory>>> = {
  POS: 'sales',
  Transactions: 'sales',
  Orders: 'sales',
  Kitchen: 'sales',
  Cash: 'sales',
  // Payments that the drawer makes to the owner.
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
  // These names stand only in what the cloud counts.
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

/** A module that nobody has placed goes to the group that people open when they look for trouble. */
export const categoryOfModule = (module: string): ActivityCategory => OF_MODULES[module] ?? 'approval';

/** The modules that the cloud is asked for: it knows an entry by its module alone. */
export const modulesOf = (categories: readonly ActivityCategory[]): string[] =>
  Object.entries(OF_MODULES).flatMap(([module, category]) =>
    category && categories.includes(category) ? module : [],
  );

/** The part of the branch's sums that counts the events of a group. */
export const trailPart = (category: ActivityCategory): string => `told:${category}`;
