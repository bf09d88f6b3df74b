import type { SetupScope } from './setupWorkbook';

/** The parts of a setup, as people read them. */
export const SETUP_SCOPES: ReadonlyArray<readonly [SetupScope, string]> = [
  ['catalogue', 'Products and stock'],
  ['customers', 'Customers'],
  ['employees', 'Employees'],
  ['payroll', 'Pay setup'],
];
