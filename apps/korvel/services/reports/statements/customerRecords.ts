import type { Customer } from '@/apps/korvel/offline/customers/records';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { roofingReceivableSummary } from '@/apps/korvel/offline/sales/receivables';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { advanceOrderOf } from '@/apps/korvel/services/orders/advanceOrder';
import { cateringBookingOf } from '@/apps/korvel/services/orders/cateringBooking';
import { CENTAVO_TOLERANCE, roundMoney } from '@/platform/values/money';
import type { CustomerStatementInput } from './statementRows';

export type StatementPart = 'sales' | 'advance' | 'catering';
export type StatementStatus = 'unpaid' | 'partial' | 'paid';

export interface StatementChoice {
  documentType: 'statement' | 'billing';
  parts: readonly StatementPart[];
  statuses: readonly StatementStatus[];
}

/** As the badges of the statement judge it. */
function statusOf(total: number, balance: number): StatementStatus {
  if (balance <= CENTAVO_TOLERANCE) return 'paid';
  return total - balance > CENTAVO_TOLERANCE ? 'partial' : 'unpaid';
}

export interface CustomerRecords {
  input: CustomerStatementInput;
  count: number;
  balance: number;
}

/** What a customer has bought and ordered, as far as it is wanted on a statement. Deposits stand with their orders. */
export async function findCustomerRecords(
  { businessId, branchId }: BranchScope,
  customer: Customer,
  { documentType, parts, statuses }: StatementChoice,
): Promise<CustomerRecords> {
  const branch = { businessId, branchId };
  const [sales, ordered] = await Promise.all([
    salesLedger.find(branch, { where: "customer = ? AND status <> 'voided'", params: [customer.id] }),
    orders.find(branch, {
      where: "customer_id = ? AND kind IN ('advance', 'catering')",
      params: [customer.id],
    }),
  ]);
  const wants = (part: StatementPart, total: number, balance: number) =>
    parts.includes(part) && statuses.includes(statusOf(total, balance));
  const owedOf = new Map(sales.map((sale) => [sale, roofingReceivableSummary(sale).balance]));
  const transactions = sales.filter(
    (sale) =>
      !sale.advanceOrderId && !sale.cateringBookingId && wants('sales', sale.total, owedOf.get(sale) ?? 0),
  );
  const standing = ordered.filter((order) => !readOrder(order).isCancelled);
  const advanceOrders = standing
    .filter(({ kind }) => kind === 'advance')
    .map(advanceOrderOf)
    .filter(({ total, balanceDue }) => wants('advance', total, balanceDue));
  const cateringBookings = standing
    .filter(({ kind }) => kind === 'catering')
    .map(cateringBookingOf)
    .filter(({ grandTotal, balanceDue }) => wants('catering', grandTotal, balanceDue));
  const balances = [
    ...transactions.map((sale) => owedOf.get(sale) ?? 0),
    ...[...advanceOrders, ...cateringBookings].map(({ balanceDue }) => balanceDue),
  ];
  return {
    input: { ...branch, customer, documentType, transactions, advanceOrders, cateringBookings },
    count: balances.length,
    balance: roundMoney(balances.reduce((sum, balance) => sum + balance, 0)),
  };
}
