import { newestRows, type PulledVerticalRow } from '@/apps/korvel/offline/sync/mergeVerticalRows';
import type { ModuleSyncChange } from '@/apps/korvel/services/sync/moduleSyncRecords';
import { VERTICAL_MUTATIONS_TABLE } from '@/apps/korvel/services/sync/verticalOutbox';
import {
  mutationNotices,
  readChangedRows,
  takeRows,
  toPulledRow,
  VERTICAL_ROW_COLUMNS,
} from '@/apps/korvel/services/sync/verticalSync';
import { supabase } from '@/platform/supabase';

const PULLED_TYPES = ['operational_order', 'preparation_ticket'];
const NEWEST_ROWS = 1000;
/** Devices stamp rows by clocks of their own; a pull from a point in time looks a little further back. */
const CLOCK_TOLERANCE_MS = 60_000;

async function readBranchRows(
  businessId: string,
  branchId: string,
  signal?: AbortSignal,
  changes: readonly ModuleSyncChange[] = [],
): Promise<PulledVerticalRow[]> {
  if (!supabase) return [];
  let query = supabase
    .from(VERTICAL_MUTATIONS_TABLE)
    .select(VERTICAL_ROW_COLUMNS)
    .eq('business_id', businessId)
    .eq('branch_local_id', branchId)
    .in('entity_type', PULLED_TYPES);
  const times = changes.map((change) => Date.parse(change.changedAt)).filter(Number.isFinite);
  if (times.length > 0) {
    query = query.gte('client_updated_at', new Date(Math.min(...times) - CLOCK_TOLERANCE_MS).toISOString());
  }
  const newest = query.order('client_updated_at', { ascending: false }).limit(NEWEST_ROWS);
  const { data } = await (signal ? newest.abortSignal(signal) : newest).throwOnError();
  return data.map(toPulledRow);
}

/** Brings the orders and tickets here that other devices of the branch have written. */
export async function pullFoodServiceUpdates(
  businessId: string,
  branchId: string,
  signal?: AbortSignal,
  changes?: readonly ModuleSyncChange[],
) {
  if (!supabase) return { orders: 0, tickets: 0 };
  const notices = mutationNotices(changes ?? []);
  const read =
    notices.length > 0
      ? await readChangedRows(supabase, businessId, notices)
      : await readBranchRows(businessId, branchId, signal, changes);
  const rows = read.filter(
    (row) => PULLED_TYPES.includes(row.entityType) && row.payload.branchId === branchId,
  );
  if (rows.length > 0) await takeRows(businessId, rows);
  const pulled = newestRows(rows);
  const orders = pulled.filter((row) => row.entityType === 'operational_order').length;
  // Stand-in: renumbering duplicate orders and re-sending missing tickets come with the kitchen order engine.
  return { orders, tickets: pulled.length - orders, repairedOrderNumbers: 0, repairedKitchenTickets: 0 };
}
