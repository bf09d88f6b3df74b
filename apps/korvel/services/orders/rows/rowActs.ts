import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { OrderType } from '@/apps/korvel/offline/pos/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { cateringWorkspaceService } from '@/apps/korvel/services/orders/cateringWorkspaceService';
import { orderRefOf } from '@/apps/korvel/services/orders/changeOrder';
import { preparationTicketService } from '@/apps/korvel/services/orders/preparationTickets';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import type { Approval } from '@/apps/korvel/services/sales/rules/whoMayVoid';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import type { OrderRow, RowOfOrder } from './orderRow';

export interface FailedRow {
  row: OrderRow;
  message: string;
}

/** Each by itself: what one refuses, the others don't wait for. Answers those that are still to be done, and why. */
async function forEach<R extends OrderRow>(
  rows: readonly R[],
  work: (row: R) => Promise<unknown>,
): Promise<FailedRow[]> {
  const failed: FailedRow[] = [];
  for (const row of rows) {
    try {
      await work(row);
    } catch (failure) {
      failed.push({ row, message: failure instanceof Error ? failure.message : 'Try again.' });
    }
  }
  return failed;
}

const refOf = ({ businessId, branchId }: BranchScope, { id: orderId }: OrderRow) => ({
  ...{ businessId, branchId, orderId },
});

export const voidRows = (
  branch: BranchScope,
  rows: readonly OrderRow[],
  reason: string,
  approval: Approval,
): Promise<FailedRow[]> =>
  forEach(rows, async (row) => {
    if (row.source === 'sale') await voidSale(row.raw, reason, approval);
    else if (row.source === 'advance') await advanceOrderService.cancel(branch, row.id, reason);
    else if (row.source === 'catering')
      await cateringWorkspaceService.voidBooking({ ...refOf(branch, row), reason });
    else await verticalPosService.cancelOrder({ ...refOf(branch, row), reason });
  });

export interface BulkEdit {
  orderType?: OrderType;
  status?: 'draft' | 'ready' | 'completed';
  /** "YYYY-MM-DD": of an event, or when an order is fetched. */
  date?: string;
}

/** The time of day stays. */
const movedTo = (date: string, time = '') => `${date}${time.slice(10) || 'T12:00:00+08:00'}`;

export async function editRows(
  branch: BranchScope,
  rows: readonly RowOfOrder[],
  { orderType, status, date }: BulkEdit,
): Promise<FailedRow[]> {
  await requireRight('pos.use');
  return forEach(rows, async (row) => {
    const ref = refOf(branch, row);
    const { source } = row;
    if (source === 'catering' && status) await cateringWorkspaceService.setStatus({ ...ref, status });
    const details = {
      ...(source === 'bill' && orderType && { orderType }),
      ...(source === 'catering' && date && { eventDate: date }),
      ...(source === 'advance' && date && { readyAt: movedTo(date, readOrder(row.raw).details.readyAt) }),
    };
    if (Object.keys(details).length > 0) await verticalPosService.updateOrderDetails({ ...ref, details });
  });
}

/** Of its own order, also when that is paid: a second bill could be paid again. */
export async function sendRowToKitchen(branch: BranchScope, row: OrderRow): Promise<void> {
  if (row.status === 'voided') {
    throw new UserActionError('Voided or cancelled records stay out of the kitchen queue.');
  }
  const { businessId, branchId } = branch;
  const orderId = row.source === 'sale' ? orderRefOf(row.raw).orderId : row.id;
  if (!orderId) throw new UserActionError('Nothing of this sale is prepared by the kitchen.');
  await preparationTicketService.republishToPreparation({ businessId, branchId, orderId });
}
