import { randomUUID } from 'node:crypto';
import type { SettlementRequest } from '@/apps/korvel/services/sales/settlement';

/** Rice for cash, as a till settles it. */
export const cashSale = (
  session: NonNullable<SettlementRequest['sessionContext']>,
  total: number,
  { key = randomUUID() as string, productId = 'rice' } = {},
): SettlementRequest => ({
  businessId: session.businessId ?? '',
  branchId: session.branchId ?? '',
  sessionContext: session,
  items: [{ name: 'Rice', price: total, qty: 1, catalogItemId: productId, productId }],
  payments: [{ method: 'cash', amount: total }],
  subtotal: total,
  discountTotal: 0,
  taxTotal: 0,
  total,
  idempotencyKey: key,
  tenderContext: { settlementKey: key, online: false, receiptPrefix: 'OR' },
});
