import { dailySumsOf, type Period, type Sum, sumsOf } from '@/apps/korvel/offline/figures/figures';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import type { SoldProduct } from './salesReport';

export interface TopProductEntry extends SoldProduct {
  name: string;
  /** "YYYY-MM-DD"; absent where only the cloud knows. */
  lastSoldAt?: string;
}

export interface SlowMovingEntry {
  productId: string;
  name: string;
  currentStock: number;
  unit: string;
  /** Absent: never. */
  lastSoldAt?: string;
  daysInactive?: number;
}

const SLOW_AFTER_DAYS = 30;
const MOST_SLOW = 50;

/** What was deleted since is still called as on its last receipt. */
async function nameOnReceipt(branch: BranchScope, id: string, day: string | undefined): Promise<string> {
  if (!day) return '';
  const query = { where: 'day = ? AND instr(value, ?) > 0', params: [day, id], limit: 1 };
  const [sale] = await salesLedger.find(branch, query);
  const isIt = (item: { productId: string; variantId?: string }) => (item.variantId || item.productId) === id;
  return [...(sale?.items ?? []), ...(sale?.advanceOrderItems ?? [])].find(isIt)?.name ?? '';
}

/** With their names, and when each was sold last. */
export async function nameProducts(
  branch: BranchScope,
  period: Period,
  products: readonly SoldProduct[],
): Promise<TopProductEntry[]> {
  const ids = products.map(({ productId }) => productId);
  const [rows, days] = await Promise.all([
    inventoryRepository.getMany(branch, ids),
    dailySumsOf(
      branch,
      period,
      ids.map((id) => `item:${id}`),
    ),
  ]);
  const names = new Map(rows.map(({ id, name }) => [id, name]));
  const last = new Map(days.map(({ part, day }) => [part.slice('item:'.length), day]));
  return Promise.all(
    products.map(async (product) => {
      const lastSoldAt = last.get(product.productId);
      const name =
        names.get(product.productId) ?? (await nameOnReceipt(branch, product.productId, lastSoldAt));
      return { ...product, name: name || 'Removed product', lastSoldAt };
    }),
  );
}

/** Goods on the shelf that nobody has bought for a month, the longest first. */
export async function findSlowMoving(branch: BranchScope): Promise<SlowMovingEntry[]> {
  const { businessId, branchId } = branch;
  const since = Number(businessDateIn(-SLOW_AFTER_DAYS).replaceAll('-', ''));
  const found = await readRows<{ item: string; last: string | null }>(
    `SELECT level.item, (SELECT max(created_at) FROM ${stockMovements.name} sold WHERE sold.business_id = level.business_id
         AND sold.branch_id = level.branch_id AND sold.item = level.item AND sold.type = 'sale') AS last
     FROM stock_levels level
     WHERE level.business_id = ? AND level.branch_id = ? AND level.quantity > 0 AND level.item NOT IN (
       SELECT substr(part.text, 6) FROM figures f JOIN figure_texts part ON part.id = f.part
       WHERE f.place = (SELECT id FROM figure_texts WHERE text = ?) AND f.span BETWEEN ? AND 99999999
         AND part.text BETWEEN 'item:' AND 'item:~' AND f.count > 0)
     ORDER BY last LIMIT ${MOST_SLOW}`,
    [businessId, branchId, `${businessId} ${branchId}`, since],
  );
  const ids = found.map(({ item }) => item);
  const rows = new Map((await inventoryRepository.getMany(branch, ids)).map((row) => [row.id, row]));
  const today = Date.parse(philippineBusinessDate());
  return found.flatMap(({ item, last }) => {
    const row = rows.get(item);
    if (!row) return [];
    const lastSoldAt = last ? philippineBusinessDate(last) : undefined;
    return {
      productId: item,
      name: row.name,
      currentStock: row.currentStock,
      unit: row.unit,
      lastSoldAt,
      daysInactive: lastSoldAt && Math.round((today - Date.parse(lastSoldAt)) / (24 * 60 * 60 * 1000)),
    } as SlowMovingEntry;
  });
}

/** What was ordered from suppliers. Only for those who buy. */
export const orderedFrom = async (branch: BranchScope, period: Period): Promise<Sum> =>
  (await sumsOf(branch, period, ['ordered'])).get('ordered') ?? { count: 0, amount: 0, quantity: 0, cost: 0 };
