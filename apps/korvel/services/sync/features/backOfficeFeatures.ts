import type { PurchaseOrderStatus } from '@/apps/korvel/offline/purchasing/types';
import type { ToldFeature } from '@/apps/korvel/services/cloud/syncRegistry';
import type { OwedTotals } from '@/apps/korvel/services/customers/customerDebts';
import type { Debtor } from '@/apps/korvel/services/customers/debtors';
import type { BillStatus } from '@/apps/korvel/services/purchasing/billService';
import { ORDER_STATUS_LABELS } from '@/apps/korvel/services/purchasing/documents/paperWords';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { joined } from '@/platform/values/filledText';
import { featureMoney, featureTime, MAX_FEATURE_ROWS, newestFirst, sumOf } from './featureFormats';

interface BackOfficeRecord {
  id: string;
  updatedAt?: string;
  createdAt?: string;
}

export interface MonitoredPurchaseOrder extends BackOfficeRecord {
  status: PurchaseOrderStatus;
  poNumber: string;
  supplierName: string;
  totalAmount: number;
  expectedDate?: string;
}

export interface MonitoredBill extends BackOfficeRecord {
  status: BillStatus;
  name: string;
  category: string;
  dueDate: string;
  amount: number;
}

const BILL_WORDS: Readonly<Record<BillStatus, string>> = {
  upcoming: 'Not paid yet',
  overdue: 'Overdue',
  paid: 'Paid',
  cancelled: 'Cancelled',
};

export const purchaseOrdersFeature = (orders: readonly MonitoredPurchaseOrder[]): ToldFeature => ({
  title: 'Purchase orders',
  summary: 'What is on order from suppliers.',
  kpis: [
    { label: 'Orders', value: String(orders.length) },
    { label: 'Total', value: featureMoney(sumOf(orders, (order) => order.totalAmount)) },
  ],
  rows: newestFirst(orders)
    .slice(0, MAX_FEATURE_ROWS)
    .map((order) => ({
      id: order.id,
      title: order.poNumber,
      subtitle: order.supplierName,
      // Without a price yet, it is not for nothing.
      value: order.totalAmount ? featureMoney(order.totalAmount) : '',
      meta: order.expectedDate ? `Arrives ${dayText(order.expectedDate)}` : featureTime(order.updatedAt),
      status: ORDER_STATUS_LABELS[order.status],
    })),
});

export const billsFeature = (bills: readonly MonitoredBill[]): ToldFeature => ({
  title: 'Bills',
  summary: 'Store bills and when they are due.',
  kpis: [
    { label: 'Bills', value: String(bills.length) },
    { label: 'Total', value: featureMoney(sumOf(bills, (bill) => bill.amount)) },
  ],
  rows: newestFirst(bills)
    .slice(0, MAX_FEATURE_ROWS)
    .map((bill) => ({
      id: bill.id,
      title: bill.name,
      subtitle: `${bill.category} · Due ${dayText(bill.dueDate)}`,
      value: featureMoney(bill.amount),
      meta: featureTime(bill.updatedAt),
      status: BILL_WORDS[bill.status],
    })),
});

/** Who owes what, in any way. The reader's phone lists them as they come: what is overdue first, and of that the largest. */
export const creditFeature = (
  debtors: readonly Debtor[],
  { owing, owed }: Pick<OwedTotals, 'owing' | 'owed'>,
): ToldFeature => ({
  title: 'Credit / Utang',
  summary: 'What customers owe.',
  kpis: [
    { label: 'Customers', value: String(owing) },
    { label: 'Balance', value: featureMoney(owed) },
  ],
  rows: debtors.map(({ id, customerName, total, dueDate, debts, account }) => ({
    id,
    title: customerName,
    subtitle: joined(
      dueDate ? `Due ${dayText(dueDate)}` : 'No due date',
      ...debts.map(({ part }) => part.label),
    ),
    value: featureMoney(total),
    meta: account ? `Limit ${featureMoney(account.creditLimit)}` : '',
    status: dueDate && dueDate < philippineBusinessDate() ? 'Overdue' : '',
  })),
});
