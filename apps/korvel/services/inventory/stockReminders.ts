import { largestOf } from '@/apps/korvel/offline/figures/figures';
import { soldPolicyOf } from '@/apps/korvel/offline/inventory/countedGoods';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import {
  inBursts,
  type Notice,
  type NoticeSource,
  openingOne,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatNumber } from '@/platform/values/formatNumber';

const SOLD_DAYS = 30;
/** Thousands of goods may be out. People come for these: once a week at least. */
const BEST_SELLERS = 60;
const OFTEN = 4;

function reminderOf(row: InventoryRow, soldADay: number): Notice {
  const { id, name, unit, currentStock, lastMovementAt = '' } = row;
  const isOut = row.status === 'out_of_stock';
  const told = {
    name,
    unit: unit || 'pcs',
    left: formatNumber(currentStock, 1),
    sold: formatNumber(soldADay, 1),
  };
  return {
    id: stableId(isOut ? 'stock-out' : 'stock-low', id),
    category: 'inventory',
    priority: isOut ? 'urgent' : 'warning',
    title: fillText(isOut ? 'Out of stock: {name}' : 'Almost gone: {name}', told),
    message: fillText(isOut ? '{sold} {unit} sold a day' : '{left} {unit} left · {sold} sold a day', told),
    relatedEntityId: id,
    createdAt: lastMovementAt,
    details: { module: 'Inventory' },
    subject: name,
  };
}

/**
 * Reminds of goods that customers will ask for and not get. Home has tiles of its own for everything that is
 * out.
 */
export const bestSellerReminders: NoticeSource = {
  for: ['inventory.manage', 'stock_count.manage', 'pos.use'],
  domains: ['inventory'],
  async list(branch) {
    const period = { from: businessDateIn(1 - SOLD_DAYS), until: philippineBusinessDate() };
    const sold = await largestOf(branch, period, 'item:', { by: 'count', limit: BEST_SELLERS });
    const aDay = new Map(
      sold.flatMap(({ part, count, quantity }) =>
        count >= OFTEN ? [[part, quantity / SOLD_DAYS] as const] : [],
      ),
    );
    const rows = await inventoryRepository.getMany(branch, [...aDay.keys()]);
    const since = tellsSince();
    const short = rows.filter((row) => {
      const { status, currentStock, lastMovementAt = '', id } = row;
      if (soldPolicyOf(row) !== 'direct' || lastMovementAt < since) return false;
      // Ten of something that one customer a week takes last long enough.
      return status === 'out_of_stock' || (status === 'low_stock' && currentStock < 2 * (aDay.get(id) ?? 0));
    });
    return inBursts(
      short.map((row) => reminderOf(row, aDay.get(row.id) ?? 0)),
      (count, [first]) =>
        fillText(
          first?.priority === 'urgent'
            ? '{count} best sellers are out of stock'
            : '{count} best sellers are almost gone',
          { count },
        ),
    ).map(openingOne('/korvel/inventory?tab=stock', 'item'));
  },
};

/** Goods to sell before they have to be thrown away. */
export const expiryReminders: NoticeSource = {
  for: ['inventory.manage', 'stock_count.manage'],
  domains: ['inventory'],
  async list(branch) {
    const { expiringCount: count } = await inventoryRepository.summary(branch);
    if (count === 0) return [];
    return [
      {
        id: stableId('stock-expiring', branch.branchId),
        category: 'inventory',
        priority: 'warning',
        title: count === 1 ? 'One item expires soon' : fillText('{count} items expire soon', { count }),
        message: 'Sell them first, or take out what has expired.',
        relatedRoute: '/korvel/inventory?tab=stock&show=expiring',
        createdAt: dueToday(),
        details: { module: 'Inventory' },
      },
    ];
  },
};
