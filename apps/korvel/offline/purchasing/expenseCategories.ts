export interface ExpenseCategory {
  id: string;
  name: string;
  color: string;
  /** One of the six that people choose among from the start. */
  isDefault: boolean;
}

/** The same in every branch, so that no device has to make them. */
export const EXPENSE_CATEGORIES: readonly ExpenseCategory[] = [
  { id: 'fuel', name: 'Fuel & Transport', color: '#EF6C00', isDefault: true },
  { id: 'utilities', name: 'Utilities', color: '#1976D2', isDefault: true },
  { id: 'supplies', name: 'Supplies', color: '#6A1B9A', isDefault: true },
  { id: 'rent', name: 'Rent', color: '#C62828', isDefault: true },
  { id: 'payroll', name: 'Payroll', color: '#2F7D79', isDefault: true },
  { id: 'miscellaneous', name: 'Miscellaneous', color: '#455A64', isDefault: true },
  { id: 'purchases', name: 'Purchases', color: '#8D5A00', isDefault: false },
];

export const categoryOf = (name: string): ExpenseCategory | undefined =>
  EXPENSE_CATEGORIES.find((category) => category.name === name);
