import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { productionBatches } from '@/apps/korvel/offline/inventory/recipes/productionBatchRecords';
import { takenBy } from '@/apps/korvel/offline/inventory/recipes/uses';
import type { InventoryMovement, InventoryRow, MovementType } from '@/apps/korvel/offline/inventory/records';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { type Replenishment, replenishments } from '@/apps/korvel/offline/kitchen/replenishmentRecords';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { pullMovements } from '@/apps/korvel/services/inventory/pullMovements';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import { withinTime } from '@/platform/values/withinTime';
import { stockDaysOf } from './stockDays';

export interface SupplyTrailMovement {
  id: string;
  kind: MovementType;
  quantityBefore: number;
  quantityDelta: number;
  quantityAfter: number;
  unitCost?: number;
  reason?: string;
  /** What somebody finds it by on paper. */
  sourceDocument?: string;
  /** The dishes that took it. */
  linkedMenuItems: readonly string[];
  createdAt: string;
}

export type SupplyStatus = 'matched' | 'needs_review' | 'count_needed' | 'unexplained_movement';

/** One supply on one day: what it opened with, with all that was done to it since, is what should lie there. */
export interface SupplyTrailItem {
  id: string;
  /** As it stands now. */
  supply: InventoryRow;
  openingQuantity: number;
  replenishedQuantity: number;
  /** Sold and cooked, less what came back of it. */
  actualConsumption: number;
  wasteAndAdjustments: number;
  expectedClosing: number;
  physicalCount?: number;
  variance?: number;
  status: SupplyStatus;
  movements: readonly SupplyTrailMovement[];
}

export interface SupplyTrail {
  items: readonly SupplyTrailItem[];
  replenishments: readonly Replenishment[];
  /** Other tills may have moved more: the cloud gave no answer. */
  isPartial?: true;
}

const COMES: ReadonlySet<MovementType> = new Set(['purchase', 'transfer_in', 'initial_stock', 'production']);
const IS_USED: ReadonlySet<MovementType> = new Set([
  'sale',
  'ingredient_consumption',
  'void_reversal',
  'ingredient_reversal',
  'customer_return',
]);
export const isReplenished = (type: MovementType) => COMES.has(type);
export const isUsed = (type: MovementType) => IS_USED.has(type);

const PATIENCE_MS = 8000;
const ITEMS_OF_A_PAGE = 500;
const COUNT_TOLERANCE = 0.001;

/** All that dishes are made of, and what is sold as it was bought. */
export async function allSupplies(scope: BranchScope): Promise<InventoryRow[]> {
  const found: InventoryRow[] = [];
  for (let after: string | null = null; ; ) {
    const page: Awaited<ReturnType<typeof inventoryRepository.page>> = await inventoryRepository.page(
      { ...scope, kind: 'supplies' },
      { after, limit: ITEMS_OF_A_PAGE },
    );
    found.push(...page.records);
    if (page.next === null) return found;
    after = page.next;
  }
}

/** Orders and sales call a line by its id; a movement's cause, too, but for the colons. */
const causeOf = (lineId: string) => lineId.replaceAll(':', '-');

/** Which dishes each movement was made for. */
async function dishesOf(
  { businessId, branchId }: BranchScope,
  moved: readonly InventoryMovement[],
): Promise<(movement: InventoryMovement) => string[]> {
  const scope = { businessId, branchId };
  const used = moved.filter(({ type }) => isUsed(type));
  const causes = new Set(used.map(({ sourceId = '' }) => sourceId));
  const batchIds = [...causes].flatMap((cause) => (cause.startsWith('batch:') ? cause.slice(6) : []));
  const orderIds = new Set(used.flatMap(({ orderId }) => orderId ?? []));
  const [ofOrders, sales, batches] = await Promise.all([
    orders.getMany(scope, [...orderIds]),
    salesLedger.getMany(scope, [...causes]),
    productionBatches.getMany(scope, batchIds),
  ]);
  const names = new Map<string, string>([
    ...ofOrders.flatMap(({ lines }) => lines.map(({ id, name }) => [causeOf(id), name] as const)),
    ...batches.map(({ id, menuName }) => [`batch:${id}`, menuName] as const),
  ]);
  const saleOf = new Map(sales.map((sale) => [sale.id, sale]));
  return ({ sourceId = '', productId, variantId }) => {
    // A line that left the stock a second time has its number behind the name.
    const name = names.get(sourceId) ?? names.get(sourceId.replace(/-\d+$/, ''));
    if (name) return [name];
    const items = saleOf.get(sourceId)?.items ?? [];
    const isMadeOf = (item: (typeof items)[number]) =>
      takenBy(item).some((use) => use.productId === productId && (use.variantId ?? '') === (variantId ?? ''));
    return [...new Set(items.filter(isMadeOf).map((item) => item.name))];
  };
}

const sumOf = (movements: readonly SupplyTrailMovement[], isWanted: (kind: MovementType) => boolean) =>
  roundQuantity(
    movements.reduce((sum, { kind, quantityDelta }) => sum + (isWanted(kind) ? quantityDelta : 0), 0),
  );

/** What the day's movements say of a supply that began it with so much. */
export function trailOf(
  supply: InventoryRow,
  openingQuantity: number,
  moved: ReadonlyArray<InventoryMovement & { dishes?: readonly string[]; document?: string }>,
): SupplyTrailItem {
  let running = openingQuantity;
  const movements = moved.map((movement): SupplyTrailMovement => {
    const { id, type: kind, quantityDelta, unitCost, reason, createdAt, dishes = [], document } = movement;
    const quantityBefore = running;
    running = roundQuantity(running + quantityDelta);
    const told = { unitCost, reason, sourceDocument: document, linkedMenuItems: dishes, createdAt };
    return { id, kind, quantityBefore, quantityDelta, quantityAfter: running, ...told };
  });
  const count = movements.findLast(({ kind }) => kind === 'stock_count');
  const expectedClosing = count?.quantityBefore ?? running;
  const variance = count && roundQuantity(count.quantityAfter - expectedClosing);
  const isUnexplained = movements.some(({ kind, reason }) => kind === 'adjustment' && !reason?.trim());
  const isOther = (kind: MovementType) => !isReplenished(kind) && !isUsed(kind);
  return {
    id: supply.id,
    supply,
    openingQuantity,
    replenishedQuantity: sumOf(movements, isReplenished),
    actualConsumption: roundQuantity(0 - sumOf(movements, isUsed)),
    wasteAndAdjustments: sumOf(movements, isOther),
    expectedClosing,
    physicalCount: count?.quantityAfter,
    variance,
    status: isUnexplained
      ? 'unexplained_movement'
      : variance === undefined
        ? 'count_needed'
        : Math.abs(variance) > COUNT_TOLERANCE
          ? 'needs_review'
          : 'matched',
    movements,
  };
}

/** Where each supply went on a business day, "YYYY-MM-DD". */
export async function getSupplyTrail({
  date,
  ...scope
}: BranchScope & { date: string }): Promise<SupplyTrail> {
  const [since, until] = [startOfBusinessDay(date), startOfBusinessDay(date, 1)];
  // Other tills have cooked, too. Without a network, the day has what this device knows.
  await withinTime(pullMovements(scope, { since, until }), PATIENCE_MS, 'Network request failed').catch(
    () => undefined,
  );
  const ofDay = {
    where: 'created_at >= ? AND created_at < ?',
    params: [since, until],
    order: 'created_at, id',
  };
  const [supplies, { openings, isPartial }, moved, bought] = await Promise.all([
    allSupplies(scope),
    stockDaysOf(scope, date, date),
    stockMovements.find(scope, ofDay),
    replenishments.find(scope, { ...ofDay, order: 'created_at DESC, id' }),
  ]);
  const byItem = new Map<string, InventoryMovement[]>();
  for (const movement of moved) {
    const id = movement.variantId || movement.productId;
    byItem.set(id, [...(byItem.get(id) ?? []), movement]);
  }
  // What a dish has used is shown even where it counts as no supply.
  const known = new Set(supplies.map(({ id }) => id));
  const others = [...byItem].flatMap(([id, movements]) =>
    !known.has(id) && movements.some(({ type }) => type === 'ingredient_consumption') ? id : [],
  );
  const all = [...supplies, ...(await inventoryRepository.getMany(scope, others))];
  const namesOf = await dishesOf(scope, moved);
  const references = new Map(
    bought.map(({ id, purchaseOrderReference }) => [`replenishment:${id}`, purchaseOrderReference]),
  );
  return {
    isPartial,
    replenishments: bought,
    items: all
      .map((supply) =>
        trailOf(
          supply,
          openings.get(supply.id) ?? 0,
          (byItem.get(supply.id) ?? []).map((movement) => ({
            ...movement,
            dishes: isUsed(movement.type) ? namesOf(movement) : [],
            document: references.get(movement.sourceId ?? ''),
          })),
        ),
      )
      .sort((a, b) => a.supply.name.localeCompare(b.supply.name)),
  };
}
