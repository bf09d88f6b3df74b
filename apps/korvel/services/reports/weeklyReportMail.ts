import type { Period } from '@/apps/korvel/offline/figures/figures';
import { countedStock, inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { StoredBill } from '@/apps/korvel/offline/purchasing/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { WeeklyReport } from '@/apps/korvel/offline/settings/weeklyReportRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import {
  businessDateOf,
  cashierOf,
  remittedAmount,
} from '@/apps/korvel/services/remittance/remittanceDocuments';
import { pageRemittances } from '@/apps/korvel/services/remittance/remittanceHistory';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import { formatAmount } from '@/platform/values/money';
import { MOST_ROWS, type ReportTable, reportMail } from '@/supabase/functions/_shared/reportMail';
import { computeLiveReports } from './liveReports';

const summed = (title: string, rows: ReportTable['rows']): ReportTable => ({
  title,
  columns: ['Metric', 'Value'],
  rows,
});

const php = (amount = 0) => `PHP ${formatAmount(amount)}`;
const inWords = (state: string) => state.replaceAll('_', ' ');

const rowOfSale = ({ createdAt, receiptNumber, status, items, payments, total }: SaleTransaction) => [
  philippineBusinessDate(createdAt),
  receiptNumber,
  inWords(status),
  // Thousandths: 0.1 and 0.2 kilos are 0.3.
  Math.round(items.reduce((sum, { qty }) => sum + qty, 0) * 1000) / 1000,
  [...new Set(payments.map(({ method }) => method))].join(', '),
  php(total),
];

/** All of the week, the voided ones as well. */
async function salesOf(branch: BranchScope, { from, until }: Period): Promise<ReportTable> {
  const within = {
    where: 'created_at >= ? AND created_at < ?',
    params: [startOfBusinessDay(from), startOfBusinessDay(until, 1)],
  };
  const [newest, total] = await Promise.all([
    salesLedger.find(branch, { ...within, order: 'created_at DESC', limit: MOST_ROWS }),
    salesLedger.count(branch, within),
  ]);
  return {
    title: 'Transactions report',
    columns: ['Date', 'Receipt', 'Status', 'Items', 'Payment', 'Total'],
    rows: newest.map(rowOfSale),
    total,
  };
}

/** Far more than a week has. */
const ALL = { limit: 2000 };

async function remittancesOf({ businessId, branchId }: BranchScope, { from, until }: Period) {
  const { records } = await pageRemittances({ businessId, branchIds: [branchId] }, { from, to: until }, ALL);
  const handed = records.filter(({ status }) => status !== 'draft');
  return {
    title: 'Remittance report',
    columns: ['Date', 'Cashier', 'Expected', 'Remitted', 'Difference', 'Status'],
    rows: handed.map((remittance) => [
      businessDateOf(remittance),
      cashierOf(remittance),
      php(remittance.expectedCash),
      php(remittedAmount(remittance)),
      php(remittance.difference),
      inWords(remittance.status),
    ]),
  };
}

async function expensesOf(branch: BranchScope, { from, until }: Period): Promise<ReportTable> {
  const { records } = await expenseService.page(branch, { from, to: until }, { after: null, ...ALL });
  return {
    title: 'Expenses report',
    columns: ['Date', 'Category', 'Description', 'Method', 'Amount'],
    rows: records.map(({ date, categoryName, description, paymentMethod = 'cash', amount }) => [
      date,
      categoryName,
      description ?? '',
      paymentMethod,
      php(amount),
    ]),
  };
}

async function billsOf(branch: BranchScope, { from, until }: Period): Promise<ReportTable> {
  const due = await bills.find(branch, {
    where: 'created_at >= ? OR paid_at >= ? OR due BETWEEN ? AND ? OR (paid_at IS NULL AND due < ?)',
    params: [startOfBusinessDay(from), startOfBusinessDay(from), from, until, from],
    order: 'due',
  });
  const stateOf = (bill: StoredBill) => {
    const { isCancelled, paidAt, dueDate } = standingOf(bill);
    if (isCancelled) return 'cancelled';
    return paidAt ? 'paid' : dueDate < until ? 'overdue' : 'unpaid';
  };
  return {
    title: 'Bills report',
    columns: ['Due date', 'Bill', 'Category', 'Status', 'Amount'],
    rows: due.map((bill) => [bill.dueDate, bill.name, bill.category, stateOf(bill), php(bill.amount)]),
  };
}

/** Goods that have to be bought come first: a hundred rows are all that there are. */
async function inventoryOf(branch: BranchScope, total?: number): Promise<ReportTable> {
  const goods = await inventoryRepository.byNeed(branch, MOST_ROWS);
  return {
    title: 'Inventory report',
    columns: ['Item', 'Stock', 'Unit', 'Status', 'Low-stock level'],
    rows: goods.map((row) => {
      const { name, unit, status, lowStockThreshold } = row;
      return [name, countedStock(row) ?? '', unit, inWords(status), lowStockThreshold ?? ''];
    }),
    total,
  };
}

/** The week of a branch from this device's own records, for the owner's own mail account. */
export async function buildWeeklyReport(
  branch: BranchScope,
  period: Period,
  include: WeeklyReport['include'] = {},
): Promise<{ subject: string; html: string }> {
  const report = await computeLiveReports(branch, period);
  const { sales, customers, employees, inventory } = report;
  const has = (part: keyof NonNullable<WeeklyReport['include']>) => include[part] !== false;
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
    has('transactions') && (await salesOf(branch, period)),
    has('remittances') && (await remittancesOf(branch, period)),
    has('expensesAndBills') && (await expensesOf(branch, period)),
    has('expensesAndBills') && (await billsOf(branch, period)),
    has('inventory') && (await inventoryOf(branch, inventory?.totalProducts)),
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
  const here = (await branchService.listBranches(branch.businessId)).find(({ id }) => id === branch.branchId);
  return reportMail({
    ...period,
    branch: here?.branchName ?? branch.branchId,
    tables: tables.flatMap((table) => table || []),
    note: 'Sent securely from your own connected Google account. Korvel does not read your inbox.',
  });
}
