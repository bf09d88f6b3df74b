import { toCatalogItem } from '@/apps/korvel/offline/catalog/catalogItems';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import { stockAlerts } from '@/apps/korvel/offline/inventory/stockAlerts';
import { inventoryKey, levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { checkInventoryCsv, matchRows } from '@/apps/korvel/services/inventory/csv/matchInventoryRows';
import { parseInventoryCsv } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import {
  PAYROLL_EMPLOYEE_HEADERS,
  payrollEmployeeExportRow,
} from '@/apps/korvel/services/payroll/employeeFile';
import { changedByList } from '@/apps/korvel/services/payroll/importEmployees';
import { asCsv, isSameCustomer, readPeople } from './importSetup';
import type { SetupRow, SetupScope, SetupWorkbook } from './setupWorkbook';

/** One value as it is, if it is there, and as it would be. */
export interface SetupValue {
  label: string;
  from?: string;
  to: string;
}

/** What an import would make of one line. */
export interface SetupChange {
  name: string;
  outcome: 'new' | 'changed' | 'same';
  values: SetupValue[];
}

export interface SetupReview {
  changes: SetupChange[];
  /** What would be left out, and why. */
  issues: string[];
}

const asText = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

const outcomeOf = (values: readonly SetupValue[]) => (values.length > 0 ? 'changed' : 'same');

const PRICE_LABELS: Readonly<Record<string, string>> = {
  sellingPrice: 'Price',
  costPrice: 'Cost',
  wholesalePrice: 'Wholesale price',
  wholesaleMinQuantity: 'Wholesale minimum',
};
const GOODS_LABELS: Readonly<Record<string, string>> = {
  ...PRICE_LABELS,
  name: 'Name',
  unit: 'Unit',
  sku: 'SKU',
  barcode: 'Barcode',
  brand: 'Brand',
  size: 'Size',
  description: 'Description',
  itemKind: 'Kind',
  inventoryPolicy: 'Stock tracking',
};

async function reviewGoods(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupReview> {
  const preview = await checkInventoryCsv(scope, parseInventoryCsv(asCsv(rows)));
  const { matched } = await matchRows(scope, preview.rows);
  const items = new Map(
    [...matched].map(([row, { product, variant }]) => [
      row,
      { productId: product.id, variantId: variant?.id },
    ]),
  );
  const levels = new Map(
    (await levelsOf(scope, [...items.values()])).map((level) => [inventoryKey(level), level.quantity]),
  );
  const ids = [...items.values()].map(({ productId, variantId }) => variantId ?? productId);
  const alerts = new Map((await stockAlerts.getMany(scope, ids)).map(({ id, value }) => [id, value]));
  const categories = new Map((await listLocalCategories(scope)).map(({ id, name }) => [id, name]));
  const changes = preview.rows.map(
    ({ rowNumber, productName, fields, stock, category, alert }): SetupChange => {
      const match = matched.get(rowNumber);
      const item = items.get(rowNumber);
      if (!match || !item) {
        const values = [
          ...Object.entries(PRICE_LABELS).map(([field, label]) => ({
            label,
            to: asText(fields[field as 'name']),
          })),
          { label: 'Stock', to: asText(stock) },
        ];
        return { name: productName, outcome: 'new', values: values.filter(({ to }) => to) };
      }
      const { product, variant, keeps = [] } = match;
      const shown = toCatalogItem(product, variant, categories.get(product.categoryId));
      const told = Object.entries(GOODS_LABELS).flatMap(([field, label]) =>
        field in fields && !keeps.some((kept) => kept === field)
          ? [{ label, from: asText(shown[field as keyof typeof shown]), to: asText(fields[field as 'name']) }]
          : [],
      );
      if (category) told.push({ label: 'Category', from: shown.categoryName, to: category });
      if (stock !== undefined) {
        told.push({ label: 'Stock', from: asText(levels.get(inventoryKey(item)) ?? 0), to: asText(stock) });
      }
      if (alert) {
        const before = alerts.get(item.variantId ?? item.productId);
        told.push({ label: 'Low-stock level', from: asText(before), to: asText(alert.value) });
      }
      const values = told.filter(({ from, to }) => from !== to);
      return { name: shown.name, outcome: outcomeOf(values), values };
    },
  );
  return { changes, issues: preview.issues.map(({ message }) => message) };
}

async function reviewCustomers(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupReview> {
  const known = await customerService.listCustomers({ businessId: scope.businessId, includeArchived: true });
  const changes = rows.map((row): SetupChange => {
    const isKnown = known.some((one) => isSameCustomer(one, row));
    const values = row.phone && !isKnown ? [{ label: 'Phone', to: row.phone }] : [];
    return { name: row.customer_name ?? '', outcome: isKnown ? 'same' : 'new', values };
  });
  return { changes, issues: [] };
}

const CONTACTS = { phone: 'Phone', email: 'Email', address: 'Address' } as const;

/** As the columns of the file are called. */
const columnLabel = (header: string) =>
  header.replaceAll('_', ' ').replace(/^./, (first) => first.toUpperCase());

async function reviewPeople(scope: BranchScope, rows: readonly SetupRow[]): Promise<SetupReview> {
  const { rows: read, issues } = readPeople(rows);
  const people = await employeeService.listAllEmployees(scope.businessId, scope.branchId);
  const changes = read.map((one): SetupChange => {
    const { fullName: name, salaryAmount, allowanceAmount, appRoleEnabled, appRole } = one.row;
    const plan = changedByList(one, people);
    const contacts = Object.entries(CONTACTS).flatMap(([field, label]) => {
      const [from, to] = [plan?.known, one.row].map((who) => asText(who?.[field as keyof typeof CONTACTS]));
      return to && from !== to ? [{ label, ...(plan && { from }), to }] : [];
    });
    if (!plan) {
      const values = [{ label: 'Base rate', to: asText(salaryAmount) }];
      if (allowanceAmount > 0) values.push({ label: 'Allowance', to: asText(allowanceAmount) });
      if (appRoleEnabled) values.push({ label: 'App access', to: asText(appRole) });
      return { name, outcome: 'new', values: [...values, ...contacts] };
    }
    const [before, after] = [payrollEmployeeExportRow(plan.known), payrollEmployeeExportRow(plan.next)];
    const values = PAYROLL_EMPLOYEE_HEADERS.flatMap((header, index) => {
      const [from, to] = [asText(before[index]), asText(after[index])];
      return from === to ? [] : [{ label: columnLabel(header), from, to }];
    });
    const told = [...values, ...contacts];
    return { name, outcome: outcomeOf(told), values: told };
  });
  return { changes, issues };
}

/** What `importSetup` would do with this, and nothing is written. What changes something that is there comes first. */
export async function reviewSetup(
  { businessId, branchId }: BranchScope,
  { rows }: Pick<SetupWorkbook, 'rows'>,
  chosen: readonly SetupScope[],
): Promise<SetupReview> {
  const of = (...scopes: SetupScope[]) => scopes.flatMap((one) => (chosen.includes(one) ? rows[one] : []));
  const parts = [
    [reviewGoods, of('catalogue')],
    [reviewCustomers, of('customers')],
    [reviewPeople, of('employees', 'payroll')],
  ] as const;
  const found: SetupReview = { changes: [], issues: [] };
  for (const [look, some] of parts) {
    if (some.length === 0) continue;
    const { changes, issues } = await look({ businessId, branchId }, some);
    found.changes.push(...changes);
    found.issues.push(...issues);
  }
  const order = { changed: 0, new: 1, same: 2 };
  found.changes.sort((a, b) => order[a.outcome] - order[b.outcome]);
  return found;
}
