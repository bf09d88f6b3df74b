import type { BranchEpochs, CloudRow } from '@/apps/korvel/offline/store/recordKinds';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import type { Refusals } from '@/apps/korvel/offline/store/uploader';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { inSeats } from '@/apps/korvel/offline/sync/inSeats';
import { openCloud } from '@/platform/cloud/openCloud';
import type { InventoryMovement, StockLevel } from './records';

const optional = (value: unknown) => (value === null || value === undefined ? undefined : String(value));

/** What the cloud has counted of an item. */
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
  return {
    id: `${row.branch_id}:${productId}:${variantId ?? 'base'}`,
    businessId: String(row.business_id),
    branchId: String(row.branch_id),
    productId,
    variantId,
    ...count,
    peak,
    stockType: row.stock_type === 'transferred' ? 'transferred' : 'in_stock',
    enteredAt: optional(row.entered_at),
    movedAt: optional(row.last_movement_at),
    updatedAt: String(row.updated_at),
    cloud: { ...count, peak, revision: Number(row.revision ?? 0) },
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

/** Of counts that were stored at once, the earlier first: what comes in at a price meets what is left by then. */
const inOrder = (a: InventoryMovement, b: InventoryMovement) =>
  a.createdAt.localeCompare(b.createdAt) || (a.countedAt ?? '').localeCompare(b.countedAt ?? '');

export async function sendMovements(
  movements: readonly InventoryMovement[],
  epochs: BranchEpochs,
  seats: string | undefined,
): Promise<SentMovements> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const request = client.rpc('korvel_record_stock', {
    p_movements: [...movements].sort(inOrder),
    p_epochs: epochs,
    p_sent_at: new Date().toISOString(),
  });
  const { data, error, status } = await inSeats(request, seats);
  if (error) throw refusalOf(error, status);
  const { levels = [], acceptedIds = [], failures = [] } = (data ?? {}) as Answer;
  const accepted = new Set(acceptedIds);
  return {
    levels: levels.map(toLevel),
    accepted: movements.filter(({ id }) => accepted.has(id)),
    refused: new Map(failures.map(({ id, error: message }) => [id, { message, code: 'P0001' }])),
  };
}

const IDS_OF_A_REQUEST = 100;

/** Which of these movements are in the cloud's levels, whoever has sent them. */
export async function countedAmong(businessId: string, ids: readonly string[]): Promise<string[]> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const counted: string[] = [];
  for (const slice of inSlices(ids, IDS_OF_A_REQUEST)) {
    const { data } = await client
      .from('korvel_inventory_movements')
      .select('local_id')
      .eq('business_id', businessId)
      .in('local_id', [...slice])
      .throwOnError();
    counted.push(...data.map((row) => String(row.local_id)));
  }
  return counted;
}
