import type { Period } from '@/apps/korvel/offline/figures/figures';
import { standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills, type StoredBill } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { WeeklyReport } from '@/apps/korvel/offline/settings/weeklyReportRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { moneyColumn, textOf } from '@/apps/korvel/services/printing/exportTable';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import { formatAmount } from '@/platform/values/money';
import { computeLiveReports } from './liveReports';
import {
  expensesTable,
  inventoryTable,
  type ReportTable,
  receiptsTable,
  remittancesTable,
  tableOf,
} from './reportTables';

const MOST_ROWS = 100;
const CELL = 'border:1px solid #E0EEEC;padding:6px 8px;text-align:left';

const escapeHtml = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');

function partHtml(
  title: string,
  columns: readonly string[],
  rows: readonly string[][],
  total: number,
): string {
  const line = (cells: readonly string[], tag: string, style = CELL) =>
    `<tr>${cells.map((cell) => `<${tag} style="${style}">${escapeHtml(cell)}</${tag}>`).join('')}</tr>`;
  const more =
    total > rows.length
      ? `<p>Showing ${rows.length} of ${total} rows. Open Korvel Reports for the complete export.</p>`
      : '';
  return `<h2>${escapeHtml(title)}</h2><table style="width:100%;border-collapse:collapse">
${line(columns, 'th', `${CELL};background:#F4FBFA`)}${rows.map((row) => line(row, 'td')).join('')}</table>${more}`;
}

async function tableHtml<R extends { id: string }>(title: string, table: ReportTable<R>, total?: number) {
  const { records } = await table.page(null, MOST_ROWS);
  const columns = table.columns.filter(({ isForPrograms }) => !isForPrograms);
  const rows = records.slice(0, MOST_ROWS).map((row) => columns.map((column) => textOf(column, row)));
  return partHtml(
    title,
    columns.map((column) => column.title),
    rows,
    total ?? records.length,
  );
}

const metricsHtml = (title: string, metrics: ReadonlyArray<readonly [string, string | number]>) =>
  partHtml(
    title,
    ['Metric', 'Value'],
    metrics.map(([metric, value]) => [metric, String(value)]),
    metrics.length,
  );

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
  const parts = [
    has('sales') &&
      metricsHtml('Sales report', [
        ['Gross sales', php(sales.grossSales)],
        ['Net sales', php(sales.netSales)],
        ['Transactions', sales.transactionCount],
        ['Discounts', php(sales.discountTotal)],
        ['Average transaction', php(sales.averageTransactionValue)],
        ['Voided', sales.voidCount],
        ['Refunded', sales.refundCount],
      ]),
    has('transactions') &&
      (await tableHtml(
        'Transactions report',
        receiptsTable(branch, period, 'Sales', 'sales'),
        sales.transactionCount,
      )),
    has('remittances') && (await tableHtml('Remittance report', remittancesTable(branch, period))),
    has('expensesAndBills') &&
      (await tableHtml('Expenses report', expensesTable(branch, period), spent?.count)),
    has('expensesAndBills') &&
      (await tableHtml(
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
    has('inventory') &&
      (await tableHtml('Inventory report', inventoryTable(branch), inventory?.totalProducts)),
    has('customers') &&
      customers &&
      metricsHtml('Customer report', [
        ['Total customers', customers.totalCustomers],
        ['Active', customers.activeCustomers],
        ['New this week', customers.newCustomers],
        ['Repeat customers', customers.repeatCustomers],
      ]),
    has('employees') &&
      employees &&
      metricsHtml('Employee report', [
        ['Active employees', employees.activeCount],
        ['On leave', employees.onLeaveCount],
        ['Inactive', employees.inactiveCount],
        ['Resigned', employees.resignedCount],
        ['Terminated', employees.terminatedCount],
      ]),
  ];
  return {
    subject: `Korvel weekly reports · ${from} to ${until}`,
    html: `<!DOCTYPE html><html><body style="font-family:sans-serif;color:#10231C;max-width:920px;margin:0 auto">
<h1>Korvel Weekly Data Reports</h1><p>${from} to ${until}</p>
${parts.filter(Boolean).join('\n')}
<p style="color:#5D756B;font-size:12px">Sent securely from your own connected Google account. Korvel does not read your inbox.</p></body></html>`,
  };
}
