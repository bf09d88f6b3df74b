import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { InventoryMovement, MovementType } from '@/apps/korvel/offline/inventory/types';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  findAmong,
  isCalledSo,
  newestOf,
} from '@/apps/korvel/services/activity/activitySource';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { joined } from '@/platform/values/filledText';

const { green, red, orange, blue, purple } = activityColors;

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
/** Receipts tell of what comes and goes with a sale, also of what was sold before the first count. */
const NOT_BY_SALES = `type NOT IN ('sale', 'void_reversal', 'customer_return', 'ingredient_consumption', 'ingredient_reversal')
  AND json_extract(value, '$.isStart') IS NULL`;

/** "+5 units": stands nowhere in the record as it is said. */
const isQuantity = (search: string) => /^[+-]?[\d.]* ?(m|u\w*)?$/.test(search);

/**
 * Narrows the movements to those that may match, without reading each: by goods, kind, or whatever else
 * stands in them. Letters with accents may be any.
 */
function mayBeFound({ businessId }: BranchScope, page: ActivityPage) {
  const { search } = page;
  if (!search || isQuantity(search)) return { where: NOT_BY_SALES, params: [] };
  const kinds = Object.entries(MOVEMENTS).filter(([, [title]]) => isCalledSo(searchForm(title), page));
  return {
    where: `${NOT_BY_SALES} AND (type IN (${placeholders(kinds.length)}) OR instr(lower(value), ?) > 0
      OR octet_length(value) <> length(value)
      OR item IN (SELECT id FROM catalog_items WHERE business_id = ? AND instr(name_form, ?) > 0))`,
    params: [...kinds.map(([kind]) => kind), search, businessId, search],
  };
}

const signed = (amount: number) => `${amount > 0 ? '+' : ''}${amount}`;

async function movementsOf(
  branch: BranchScope,
  page: ActivityPage,
  offset: number,
): Promise<ActivityEvent[]> {
  const { where, params } = mayBeFound(branch, page);
  const movements = await stockMovements.find(branch, { ...newestOf(page, where, params), offset });
  const idOf = ({ productId, variantId }: InventoryMovement) => variantId || productId;
  const rows = await inventoryRepository.getMany(branch, movements.map(idOf)).catch(() => []);
  const names = new Map(rows.map((row) => [row.variantId || row.productId, row.name]));
  const session = await getKorvelSession();
  return movements.map((movement) => {
    const { id, type, quantityDelta, meterDelta, reason, createdAt, createdBy, sentBy, sourceId } = movement;
    const [title, color] = MOVEMENTS[type] ?? ['Inventory Changed', orange];
    return {
      id: `inv_${id}`,
      type,
      category: 'inventory',
      title,
      description: joined(
        names.get(idOf(movement)) ?? movement.productId.slice(-8),
        `${signed(quantityDelta)} units`,
        meterDelta ? `${signed(meterDelta)} m` : '',
        reason,
      ),
      color,
      createdAt,
      sourceId: sourceId ?? id,
      meta: {
        reason,
        // The cloud knows everybody's name, this device that of whoever is signed in.
        authorizedBy: sentBy?.name ?? (createdBy === session?.userId ? session?.firstName : undefined),
      },
    };
  });
}

export const stockActivities: ActivitySource = {
  tells: 'inventory',
  titles: Object.values(MOVEMENTS).map(([title]) => title),
  sums: { inventory: Object.keys(MOVEMENTS).map((type) => `moved:${type}`) },
  read: (branch, page) => findAmong(page, (limit, offset) => movementsOf(branch, { ...page, limit }, offset)),
};
