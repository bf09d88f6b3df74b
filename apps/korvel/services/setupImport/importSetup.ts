import type { Customer } from '@/apps/korvel/offline/customers/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { importInventoryCsv } from '@/apps/korvel/services/inventory/csv/importInventoryCsv';
import { parseInventoryCsv } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { parsePayrollEmployeeCsv, type ReadEmployees } from '@/apps/korvel/services/payroll/employeeFile';
import { importEmployees } from '@/apps/korvel/services/payroll/importEmployees';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { rowsToCsv } from '@/platform/values/csvText';
import type { SetupRow, SetupScope, SetupWorkbook } from './setupWorkbook';

export interface SetupResult {
  added: number;
  updated: number;
  /** What was left out, and why. */
  issues: string[];
}

export const asCsv = (rows: readonly SetupRow[], needed: readonly string[] = []): string => {
  const columns = [...new Set([...needed, ...rows.flatMap((row) => Object.keys(row))])];
  return rowsToCsv(
    columns,
    rows.map((row) => columns.map((column) => row[column] ?? '')),
  );
};

const sameText = (a = '', b = '') => a.trim().toLowerCase() === b.trim().toLowerCase();

export const isSameCustomer = (
  one: Pick<Customer, 'customerName' | 'phone'>,
  { customer_name: name, phone }: SetupRow,
): boolean => sameText(one.customerName, name) && (!phone || sameText(one.phone, phone));

async function importGoods(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupResult> {
  const preview = parseInventoryCsv(asCsv(rows));
  const { created, updated } = await importInventoryCsv({ ...scope, preview });
  return { added: created, updated, issues: preview.issues.map(({ message }) => message) };
}

/** Who is there by name and phone stays as they are. */
async function importCustomers(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupResult> {
  const known = await customerService.listCustomers({ businessId: scope.businessId, includeArchived: true });
  let added = 0;
  for (const row of rows) {
    if (known.some((one) => isSameCustomer(one, row))) continue;
    const { customer_name: customerName = '', phone, email, address, notes } = row;
    known.push(
      await customerService.createCustomer({ ...scope, customerName, phone, email, address, notes }),
    );
    added += 1;
  }
  return { added, updated: 0, issues: [] };
}

/** The sheet of the staff and that of their pay say different things of the same people. */
export function readPeople(rows: readonly SetupRow[]): ReadEmployees {
  const people: SetupRow[] = [];
  for (const row of rows) {
    const index = people.findIndex(
      (one) => sameText(one.full_name, row.full_name) && sameText(one.employee_number, row.employee_number),
    );
    if (index < 0) people.push(row);
    else people[index] = { ...people[index], ...row };
  }
  return parsePayrollEmployeeCsv(asCsv(people, ['full_name', 'base_rate']));
}

async function importPeople(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupResult> {
  const read = readPeople(rows);
  const { added, updated, issues } = await importEmployees(scope, read.rows);
  return {
    added,
    updated,
    issues: [...read.issues, ...issues.map(({ name, reason }) => `${name}: ${reason}`)],
  };
}

/** Writes what the owner has looked at to the branch where they work, with the imports that each page has. */
export async function importSetup(
  { rows }: Pick<SetupWorkbook, 'rows'>,
  chosen: readonly SetupScope[],
): Promise<SetupResult> {
  const session = await requireRight('settings.manage');
  if (session.role !== 'owner')
    throw new UserActionError('Only the business owner can import a setup workbook.');
  const { businessId, branchId } = session;
  const scope = { businessId, branchId };
  const of = (...scopes: SetupScope[]) => scopes.flatMap((one) => (chosen.includes(one) ? rows[one] : []));
  const parts = [
    [importGoods, of('catalogue')],
    [importCustomers, of('customers')],
    [importPeople, of('employees', 'payroll')],
  ] as const;
  const result: SetupResult = { added: 0, updated: 0, issues: [] };
  for (const [take, some] of parts) {
    if (some.length === 0) continue;
    const { added, updated, issues } = await take(scope, some);
    result.added += added;
    result.updated += updated;
    result.issues.push(...issues);
  }
  return result;
}
