import { randomUUID } from 'node:crypto';
import type { Shop } from '@/cloud/testing/openShop';

/** A sale as a till sends it, paid in cash. */
export const saleOf = ({ business, branch }: Shop, total: number, changes: object = {}) => {
  const id = randomUUID();
  const at = new Date().toISOString();
  return {
    id,
    businessId: business,
    branchId: branch,
    receiptNumber: id,
    idempotencyKey: id,
    status: 'completed',
    subtotal: total,
    discountTotal: 0,
    taxTotal: 0,
    total,
    items: [{ lineTotal: total }],
    payments: [{ method: 'cash', amount: total }],
    createdAt: at,
    updatedAt: at,
    ...changes,
  };
};

/** The cloud has to take it. */
export async function sell({ device }: Shop, sale: object, p_refunds: object[] = []): Promise<void> {
  const { data } = await device
    .rpc('korvel_sync_pos_batch', { p_transactions: [sale], p_refunds })
    .throwOnError();
  expect(data.failures).toEqual([]);
}
