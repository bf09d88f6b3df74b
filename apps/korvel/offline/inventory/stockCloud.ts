import type { BranchEpochs, CloudRow } from '@/apps/korvel/offline/store/kindOptions';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Refusals } from '@/apps/korvel/offline/store/uploader';
import { sendEntries } from '@/apps/korvel/offline/sync/sendEntries';
import { openCloud } from '@/platform/cloud/openCloud';
import type { InventoryMovement, StockLevel } from './types';

const optional = (value: unknown) => (value === null || value === undefined ? undefined : String(value));

/** Reads the cloud's count of an item. */
export function toLevel(row: CloudRow): StockLevel {
  const productId = String(row.product_id);
  const variantId = optional(row.variant_id);
  const count = {
    quantity: Number(row.current_stock),
    meters: Number(row.current_meters),
    lots: (row.lots ?? {}) as StockLevel['lots'],
    cost: (row.cost ?? undefined) as StockLevel['cost'],
  };
  const peak = Number(row.peak_stock ?? 0);
  const enteredAt = optional(row.entered_at);
  const movedAt = optional(row.last_movement_at);
  return {
    id: `${row.branch_id}:${productId}:${variantId ?? 'base'}`,
    businessId: String(row.business_id),
    branchId: String(row.branch_id),
    productId,
    variantId,
    ...count,
    peak,
    stockType: row.stock_type === 'transferred' ? 'transferred' : 'in_stock',
    enteredAt,
    movedAt,
    updatedAt: String(row.updated_at),
    cloud: { ...count, peak, enteredAt, movedAt, revision: Number(row.revision ?? 0) },
  };
}

interface Answer {
  levels?: CloudRow[];
  acceptedIds?: string[];
  failures?: ReadonlyArray<{ id: string; error: string }>;
}

export interface SentMovements {
  levels: StockLevel[];
  /** Everything that the cloud has now, whether it came with this upload or an earlier one. */
  accepted: InventoryMovement[];
  refused: Refusals;
}

/**
 * Earlier movements first. Counts that were stored at once go in the order in which they were made: what a
 * delivery does to the cost depends on what is left by then.
 */
const inOrder = (a: InventoryMovement, b: InventoryMovement) =>
  a.createdAt.localeCompare(b.createdAt) || (a.countedAt ?? '').localeCompare(b.countedAt ?? '');

export async function sendMovements(
  movements: readonly InventoryMovement[],
  epochs: BranchEpochs,
  sittings: string | undefined,
): Promise<SentMovements> {
  const given = {
    p_movements: [...movements].sort(inOrder),
    p_epochs: epochs,
    p_sent_at: new Date().toISOString(),
  };
  const data = await sendEntries('korvel_record_stock', given, { of: movements[0], sittings });
  const { levels = [], acceptedIds = [], failures = [] } = (data ?? {}) as Answer;
  const accepted = new Set(acceptedIds);
  return {
    levels: levels.map(toLevel),
    accepted: movements.filter(({ id }) => accepted.has(id)),
    refused: new Map(failures.map(({ id, error: message }) => [id, { message, code: 'P0001' }])),
  };
}

const IDS_OF_A_REQUEST = 100;

const sameCause = ({ sourceId, type, productId, variantId }: InventoryMovement) =>
  [sourceId, type, productId, variantId ?? ''].join();

/**
 * The ids of those movements that are in the cloud's levels, whoever has sent them. When two devices have
 * made the same movement, the cloud keeps one: it is found by its cause.
 */
export async function countedAmong(
  businessId: string,
  movements: readonly InventoryMovement[],
): Promise<string[]> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const ask = async (column: 'local_id' | 'source_id', values: readonly string[]) => {
    const found: CloudRow[] = [];
    for (const slice of inSlices([...new Set(values)], IDS_OF_A_REQUEST)) {
      const { data } = await client
        .from('korvel_inventory_movements')
        .select('record_payload')
        .eq('business_id', businessId)
        .in(column, [...slice])
        .throwOnError();
      found.push(...data);
    }
    return found.map(({ record_payload }) => record_payload as InventoryMovement);
  };
  const ids = movements.map(({ id }) => id);
  const known = new Set((await ask('local_id', ids)).map(({ id }) => id));
  const missing = movements.filter(({ id, sourceId }) => sourceId && !known.has(id));
  const sources = missing.map(({ sourceId = '' }) => sourceId);
  const causes = new Set((await ask('source_id', sources)).map(sameCause));
  return movements.filter((one) => known.has(one.id) || causes.has(sameCause(one))).map(({ id }) => id);
}

/** Fetches the cloud's counts of the items that these movements are about. */
export async function fetchLevels(
  { businessId, branchId }: BranchScope,
  movements: readonly InventoryMovement[],
): Promise<StockLevel[]> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const levels: StockLevel[] = [];
  for (const slice of inSlices([...new Set(movements.map(({ productId }) => productId))], IDS_OF_A_REQUEST)) {
    const { data } = await client
      .from('korvel_inventory')
      .select('*')
      .eq('business_id', businessId)
      .eq('branch_id', branchId)
      .in('product_id', [...slice])
      .throwOnError();
    levels.push(...data.map(toLevel));
  }
  return levels;
}
