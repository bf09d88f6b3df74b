import type { SetupScope } from './setupWorkbook';

/** What a setup can hold, as people read it. */
export const SETUP_SCOPES: ReadonlyArray<readonly [SetupScope, string]> = [
  ['catalogue', 'Products and stock'],
  ['customers', 'Customers'],
  ['employees', 'Employees'],
  ['payroll', 'Pay setup'],
];

export const SETUP_FILE_TYPES = [
  'text/csv',
  'text/comma-separated-values',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
];
