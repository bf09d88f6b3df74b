import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { movementsByHand } from '@/apps/korvel/offline/inventory/movementsByHand';
import type { InventoryMovement, MovementType } from '@/apps/korvel/offline/inventory/types';
import {
  inBursts,
  type Notice,
  type NoticeSource,
  openingOne,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { fillText, joined } from '@/platform/values/filledText';

const TITLES: Partial<Record<MovementType, string>> = {
  adjustment: 'Stock adjustment recorded',
  damaged: 'Damaged stock removed',
  expired: 'Expired stock removed',
  wastage: 'Wastage recorded',
  supplier_return: 'Supplier return recorded',
  stock_count: 'Stock count submitted',
};
const MANY: Partial<Record<string, string>> = {
  'Stock count submitted': 'Stock counted: {count} items',
  'Stock adjustment recorded': 'Stock adjusted: {count} items',
};
/** Goods that went without being sold. */
const isLoss = (type: MovementType) => type !== 'stock_count';

const MOST = 80;

const itemOf = ({ variantId, productId }: InventoryMovement) => variantId || productId;

/** Tells what people did to the stock. Sales and orders tell themselves what comes and goes with them. */
export const stockNotices: NoticeSource = {
  for: ['inventory.manage', 'stock_count.manage'],
  domains: ['inventory'],
  async list(branch) {
    const movements = await movementsByHand(branch, tellsSince(), MOST);
    const rows = await inventoryRepository.getMany(branch, [...new Set(movements.map(itemOf))]);
    const names = new Map(rows.map((row) => [row.variantId || row.productId, row.name]));
    const notices = movements.map((movement): Notice => {
      const { id, type, quantityDelta, reason, createdAt, sentBy } = movement;
      const name = names.get(itemOf(movement));
      return {
        id: stableId(`stock-${type.replaceAll('_', '-')}`, id),
        category: 'inventory',
        priority: isLoss(type) ? 'warning' : 'info',
        title: TITLES[type] ?? 'Stock adjustment recorded',
        message: joined(name, `${quantityDelta > 0 ? '+' : '−'}${Math.abs(quantityDelta)}`, reason),
        relatedEntityId: itemOf(movement),
        createdAt,
        details: { user: sentBy?.name, module: 'Inventory' },
        subject: name,
      };
    });
    return inBursts(notices, (count, [first]) =>
      fillText(MANY[first?.title ?? ''] ?? 'Stock removed: {count} items', { count }),
    ).map(openingOne('/korvel/inventory?tab=stock', 'item'));
  },
};
