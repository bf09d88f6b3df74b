import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { MovementType } from '@/apps/korvel/offline/inventory/types';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { openCloud } from '@/platform/cloud/openCloud';
import { startOfBusinessDay } from '@/platform/values/businessDate';

/** The movements of one kind for an item on one day, added up. */
export interface StockDay {
  /** The variant's id, else the product's. */
  item: string;
  day: string;
  type: MovementType;
  quantity: number;
}

export interface StockDays {
  /**
   * The sum of all movements before the first day, for each item that was ever moved, also where nobody had
   * counted it: see `stockAt`.
   */
  openings: ReadonlyMap<string, number>;
  days: readonly StockDay[];
  /** Other tills may have moved more: the cloud gave no answer. */
  isPartial?: true;
}

type Told = {
  openings: ReadonlyArray<[item: string, quantity: number]>;
  days: ReadonlyArray<[item: string, day: string, type: MovementType, quantity: number]>;
};

const PATIENCE_MS = 8000;

async function askCloud(
  { businessId, branchId }: BranchScope,
  from: string,
  until: string,
  items: readonly string[] | undefined,
): Promise<StockDays | undefined> {
  const cloud = await openCloud().catch(() => null);
  const place = { p_business_id: businessId, p_branch_id: branchId };
  const request = cloud
    ?.rpc('korvel_stock_days', { ...place, p_from: from, p_until: until, p_items: items })
    .abortSignal(AbortSignal.timeout(PATIENCE_MS));
  const told = (await request)?.data as Told | null | undefined;
  if (!told) return undefined;
  return {
    openings: new Map(told.openings.map(([item, quantity]) => [item, roundQuantity(quantity)])),
    days: told.days.map(([item, day, type, quantity]) => ({ item, day, type, quantity })),
  };
}

async function readOwn(
  { businessId, branchId }: BranchScope,
  from: string,
  until: string,
  items: readonly string[] | undefined,
) {
  const among = items ? 'AND item IN (SELECT value FROM json_each(?))' : '';
  const wanted = items ? [JSON.stringify(items)] : [];
  const moved = await readRows<{ item: string; day: string | null; type: MovementType; quantity: number }>(
    `SELECT item, CASE WHEN created_at < ? THEN date(created_at, '+8 hours') END AS day, type,
       total(json_extract(value, '$.quantityDelta')) AS quantity
     FROM stock_movements WHERE business_id = ? AND branch_id = ? AND created_at >= ? ${among} GROUP BY 1, 2, 3`,
    [until, businessId, branchId, from, ...wanted],
  );
  const levels = await readRows<{ item: string; quantity: number }>(
    `SELECT item, quantity FROM stock_levels WHERE business_id = ? AND branch_id = ? ${among}`,
    [businessId, branchId, ...wanted],
  );
  const openings = new Map(levels.map(({ item, quantity }) => [item, quantity]));
  for (const { item, quantity } of moved) {
    openings.set(item, roundQuantity((openings.get(item) ?? 0) - quantity));
  }
  return { openings, days: moved.flatMap(({ day, ...rest }) => (day ? { ...rest, day } : [])) };
}

/** When somebody first said how many there are, of those of which anybody has. */
export async function beginningsOf(
  { businessId, branchId }: BranchScope,
  items?: readonly string[],
): Promise<ReadonlyMap<string, number>> {
  const among = items ? 'AND item IN (SELECT value FROM json_each(?))' : '';
  const levels = await readRows<{ item: string; entered_at: string }>(
    `SELECT item, entered_at FROM stock_levels
     WHERE business_id = ? AND branch_id = ? AND entered_at IS NOT NULL ${among}`,
    [businessId, branchId, ...(items ? [JSON.stringify(items)] : [])],
  );
  return new Map(levels.map(({ item, entered_at }) => [item, Date.parse(entered_at)]));
}

/** How much there was at a time, where the movements until then come to `sum`: what was sold before anybody counted is no stock. */
export const stockAt = (sum: number, time: string, beginning = Number.POSITIVE_INFINITY): number =>
  beginning <= Date.parse(time) ? sum : 0;

/** The stock of a branch, or of some of its items, day by day, "YYYY-MM-DD", both included. */
export async function stockDaysOf(
  scope: BranchScope,
  fromDate: string,
  toDate: string,
  items?: readonly string[],
): Promise<StockDays> {
  const [from, until] = [startOfBusinessDay(fromDate), startOfBusinessDay(toDate, 1)];
  if (!isPulledWorkspaceScope(scope.businessId, scope.branchId)) return readOwn(scope, from, until, items);
  const told = await askCloud(scope, from, until, items).catch(() => undefined);
  return told ?? { ...(await readOwn(scope, from, until, items)), isPartial: true };
}
