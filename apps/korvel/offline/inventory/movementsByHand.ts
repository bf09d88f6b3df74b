import { declareTable, readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { makeAsWritten } from '@/apps/korvel/offline/store/tableLayouts';
import type { InventoryMovement, MovementType } from './types';
import './stockLedger';

/** Movements that people enter themselves: a few a day, among the thousands that go with sales and orders. */
export const TYPES_BY_HAND: readonly MovementType[] = [
  'adjustment',
  'damaged',
  'expired',
  'wastage',
  'supplier_return',
  'stock_count',
];
const BY_HAND = `type IN (${TYPES_BY_HAND.map((type) => `'${type}'`).join(', ')})`;

declareTable({
  name: 'movements_by_hand',
  async prepare(sql) {
    const definition = `ON stock_movements (business_id, branch_id, created_at) WHERE ${BY_HAND}`;
    await makeAsWritten(sql, 'INDEX', 'stock_movements_by_hand', definition);
  },
});

/** The movements that people made by hand, newest first: they are found as fast after 100,000 sales. */
export async function movementsByHand(
  { businessId, branchId }: BranchScope,
  since: string,
  limit: number,
): Promise<InventoryMovement[]> {
  const rows = await readRows<{ value: string }>(
    `SELECT value FROM stock_movements INDEXED BY stock_movements_by_hand
     WHERE business_id = ? AND branch_id = ? AND created_at >= ? AND ${BY_HAND} ORDER BY created_at DESC LIMIT ?`,
    [businessId, branchId, since, limit],
  );
  // Nobody has entered by hand what takes out the sales before a first count (`isStart`), nor what the cloud corrects after a later one: only
  // people say how much they have `counted`.
  return rows
    .map(({ value }) => JSON.parse(value) as InventoryMovement)
    .filter(({ isStart, type, counted }) => !isStart && (type !== 'stock_count' || counted !== undefined));
}
