import type { SetupScope } from './setupWorkbook';

/** What a setup can hold, as people read it. */
export const SETUP_SCOPES: ReadonlyArray<readonly [SetupScope, string]> = [
  ['catalogue', 'Products and stock'],
  ['customers', 'Customers'],
  ['employees', 'Employees'],
  ['payroll', 'Pay setup'],
];
