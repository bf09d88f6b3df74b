import type { Period } from '@/apps/korvel/offline/figures/figures';
import { standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills, type StoredBill } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { WeeklyReport } from '@/apps/korvel/offline/settings/weeklyReportRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { moneyColumn, textOf } from '@/apps/korvel/services/printing/exportTable';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import { formatAmount } from '@/platform/values/money';
import { MOST_ROWS, type ReportTable, reportMail } from '@/supabase/functions/_shared/reportMail';
import { computeLiveReports } from './liveReports';
import {
  expensesTable,
  inventoryTable,
  receiptsTable,
  remittancesTable,
  type ReportTable as Table,
  tableOf,
} from './reportTables';

async function listed<R extends { id: string }>(
  title: string,
  table: Table<R>,
  total?: number,
): Promise<ReportTable> {
  const { records } = await table.page(null, MOST_ROWS);
  const columns = table.columns.filter(({ isForPrograms }) => !isForPrograms);
  return {
    title,
    columns: columns.map((column) => column.title),
    rows: records.slice(0, MOST_ROWS).map((row) => columns.map((column) => textOf(column, row))),
    total: total ?? records.length,
  };
}

const summed = (title: string, rows: ReportTable['rows']): ReportTable => ({
  title,
  columns: ['Metric', 'Value'],
  rows,
});

const php = (amount: number) => `PHP ${formatAmount(amount)}`;

/** The week of a branch from this device's own records, for the owner's own mail account. */
export async function buildWeeklyReport(
  branch: BranchScope,
  period: Period,
  include: WeeklyReport['include'] = {},
): Promise<{ subject: string; html: string }> {
  const { from, until } = period;
  const report = await computeLiveReports(branch, period);
  const { sales, customers, employees, inventory, spent } = report;
  const has = (part: keyof NonNullable<WeeklyReport['include']>) => include[part] !== false;
  const due = await bills.find(branch, {
    where: 'created_at >= ? OR paid_at >= ? OR due BETWEEN ? AND ? OR (paid_at IS NULL AND due < ?)',
    params: [startOfBusinessDay(from), startOfBusinessDay(from), from, until, from],
    order: 'due',
  });
  const tables = [
    has('sales') &&
      summed('Sales report', [
        ['Gross sales', php(sales.grossSales)],
        ['Net sales', php(sales.netSales)],
        ['Transactions', sales.transactionCount],
        ['Discounts', php(sales.discountTotal)],
        ['Average transaction', php(sales.averageTransactionValue)],
        ['Voided', sales.voidCount],
        ['Refunded', sales.refundCount],
      ]),
    has('transactions') &&
      (await listed(
        'Transactions report',
        receiptsTable(branch, period, 'Sales', 'sales'),
        sales.transactionCount,
      )),
    has('remittances') && (await listed('Remittance report', remittancesTable(branch, period))),
    has('expensesAndBills') && (await listed('Expenses report', expensesTable(branch, period), spent?.count)),
    has('expensesAndBills') &&
      (await listed(
        'Bills report',
        tableOf(
          'Bills',
          [
            { title: 'Due date', value: ({ dueDate }) => dueDate },
            { title: 'Bill', value: ({ name }) => name },
            { title: 'Category', value: ({ category }) => category },
            {
              title: 'Status',
              value(bill) {
                const { isCancelled, paidAt, dueDate } = standingOf(bill);
                if (isCancelled) return 'cancelled';
                return paidAt ? 'paid' : dueDate < until ? 'overdue' : 'unpaid';
              },
            },
            moneyColumn<StoredBill>('Amount', ({ amount }) => amount),
          ],
          due,
        ),
      )),
    has('inventory') && (await listed('Inventory report', inventoryTable(branch), inventory?.totalProducts)),
    has('customers') &&
      customers &&
      summed('Customer report', [
        ['Total customers', customers.totalCustomers],
        ['Active', customers.activeCustomers],
        ['New this week', customers.newCustomers],
        ['Repeat customers', customers.repeatCustomers],
      ]),
    has('employees') &&
      employees &&
      summed('Employee report', [
        ['Active employees', employees.activeCount],
        ['On leave', employees.onLeaveCount],
        ['Inactive', employees.inactiveCount],
        ['Resigned', employees.resignedCount],
        ['Terminated', employees.terminatedCount],
      ]),
  ];
  return reportMail({
    from,
    until,
    tables: tables.flatMap((table) => table || []),
    note: 'Sent securely from your own connected Google account. Korvel does not read your inbox.',
  });
}
