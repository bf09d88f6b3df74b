import { auditEvents } from '@/apps/korvel/offline/audit/auditEvents';
import type { AuditEvent } from '@/apps/korvel/offline/audit/records';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryMovement, MovementType } from '@/apps/korvel/offline/inventory/records';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/records';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { paymentMethodLabel } from '@/apps/korvel/services/pos/payments/paymentMethods';
import { formatPeso } from '@/platform/values/money';
import { type ActivityCategory, type ActivityEvent, activityColors, joined } from './activityEvent';

// Each source is read by the index of its times, newest first: a page of the feed costs the same after years.

export interface ActivityPage {
  /** Nothing later. */
  until: string;
  limit: number;
}

export type ActivitySource = (branch: BranchScope, page: ActivityPage) => Promise<ActivityEvent[]>;

const newest = ({ until, limit }: ActivityPage, where = '1') => ({
  where: `created_at <= ? AND ${where}`,
  params: [until],
  order: 'created_at DESC, id DESC',
  limit,
});

const paidBy = (tenders: ReadonlyArray<{ method: string }>) =>
  [...new Set(tenders.map(({ method }) => paymentMethodLabel(method)))].join('/');

const metaOf = (sale: SaleTransaction): ActivityEvent['meta'] => ({
  receiptNo: sale.receiptNumber,
  transactionNumber: sale.transactionNumber,
  amount: sale.total,
  itemCount: sale.items.length,
  paymentMethod: paidBy(sale.payments),
});

const { green, red, orange, blue, purple } = activityColors;

const activityOfSale = (sale: SaleTransaction): ActivityEvent => ({
  id: `sale_${sale.id}`,
  type: 'sale',
  category: 'sales',
  title: sale.transactionKind === 'reward_claim' ? 'Reward given' : 'Sale',
  description: joined(formatPeso(sale.total), paidBy(sale.payments), sale.receiptNumber),
  color: sale.status === 'voided' ? red : green,
  createdAt: sale.createdAt,
  sourceId: sale.id,
  meta: metaOf(sale),
});

const activityOfRefund = (refund: TransactionRefund): ActivityEvent => ({
  id: `refund_${refund.id}`,
  type: 'refund',
  category: 'sales',
  title: 'Refund',
  description: joined(formatPeso(refund.amount), paidBy(refund.tenderAllocations), refund.reason),
  color: orange,
  createdAt: refund.createdAt,
  sourceId: refund.transactionId,
  meta: { amount: refund.amount, reason: refund.reason, authorizedBy: refund.authorizedBy },
});

const MOVEMENTS: Readonly<Partial<Record<MovementType, [title: string, color: string]>>> = {
  initial_stock: ['Initial Stock Set', blue],
  purchase: ['Stock Received', green],
  adjustment: ['Inventory Adjusted', orange],
  damaged: ['Damaged Stock Removed', red],
  expired: ['Expired Stock Removed', red],
  supplier_return: ['Returned to Supplier', blue],
  stock_count: ['Stock Count Completed', orange],
  wastage: ['Wastage Recorded', red],
  reservation: ['Stock Reserved', purple],
  reservation_release: ['Reservation Released', blue],
  transfer_out: ['Stock Transferred Out', blue],
  transfer_in: ['Stock Transferred In', green],
};
/** What comes and goes with a sale, its receipt tells. */
const WITH_SALES = `type NOT IN ('sale', 'void_reversal', 'customer_return', 'ingredient_consumption', 'ingredient_reversal')`;

const signed = (amount: number) => `${amount > 0 ? '+' : ''}${amount}`;

async function movementsOf(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const movements = await stockMovements.find(branch, newest(page, WITH_SALES));
  const idOf = ({ productId, variantId }: InventoryMovement) => variantId || productId;
  const rows = await inventoryRepository.getMany(branch, movements.map(idOf)).catch(() => []);
  const names = new Map(rows.map((row) => [row.variantId || row.productId, row.name]));
  return movements.map((movement) => {
    const { id, type, quantityDelta, meterDelta, reason, createdAt, createdBy, sourceId } = movement;
    const [title, color] = MOVEMENTS[type] ?? ['Inventory Changed', orange];
    return {
      id: `inv_${id}`,
      type,
      category: 'inventory',
      title,
      description: joined(
        names.get(idOf(movement)) ?? movement.productId.slice(-8),
        `${signed(quantityDelta)} units`,
        meterDelta !== undefined && `${signed(meterDelta)} m`,
        reason,
      ),
      color,
      createdAt,
      sourceId: sourceId ?? id,
      meta: { reason, authorizedBy: createdBy },
    };
  });
}

const CATEGORIES: Readonly<Partial<Record<string, ActivityCategory>>> = {
  Inventory: 'inventory',
  'Purchase Orders': 'purchase',
  Customers: 'customer',
  Appointments: 'customer',
  POS: 'sales',
  Transactions: 'sales',
  Attendance: 'user',
  Employees: 'user',
};

export function mutationActivity(event: AuditEvent): ActivityEvent {
  const hasFailed = event.outcome !== 'success';
  return {
    id: event.id,
    type: event.eventType === 'sale.voided' ? 'void' : event.eventType,
    category: CATEGORIES[event.module] ?? 'approval',
    title: event.summary,
    description: joined(
      event.action !== event.summary && event.action,
      event.actor?.name || event.actor?.email,
      hasFailed && event.failureReason,
    ),
    color: hasFailed ? red : event.priority === 'critical' ? orange : blue,
    createdAt: event.createdAt,
    sourceId: event.entityId,
    meta: { reason: event.failureReason },
  };
}

/** The trail also tells of refunds and stock, which have entries of their own. */
const TOLD_ELSEWHERE = `NOT (id BETWEEN 'refund:' AND 'refund:~' OR id BETWEEN 'inventory:' AND 'inventory:~')`;

export const activitySources: readonly ActivitySource[] = [
  async (branch, page) => (await salesLedger.find(branch, newest(page))).map(activityOfSale),
  async (branch, page) => (await refundsLedger.find(branch, newest(page))).map(activityOfRefund),
  movementsOf,
  async (branch, page) =>
    (await auditEvents.find(branch, newest(page, TOLD_ELSEWHERE))).map(mutationActivity),
];
