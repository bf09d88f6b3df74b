import { TYPES_BY_HAND } from '@/apps/korvel/offline/inventory/movementsByHand';
import { type StockItem, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { InventoryMovement } from '@/apps/korvel/offline/inventory/types';
import { tellsSince } from '@/apps/korvel/offline/notifications/notice';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { openCloud } from '@/platform/cloud/openCloud';

const ROWS_OF_A_PAGE = 500;
const ID_LENGTH = 36;

const inIsoTime = (movement: InventoryMovement): InventoryMovement => ({
  ...movement,
  createdAt: new Date(movement.createdAt).toISOString(),
  updatedAt: new Date(movement.updatedAt).toISOString(),
});

/** Answers how the causes of all movements of a transfer begin, for one that belongs to it. */
const transferOf = ({ sourceId = '' }: InventoryMovement) =>
  sourceId.startsWith('transfer:') ? sourceId.slice(0, 'transfer:'.length + ID_LENGTH) : undefined;

/**
 * Two devices may have told of the same cause, and the cloud counts a transfer in movements of its own: what this device
 * has shown already would stand twice.
 */
async function isShown(scope: BranchScope, movement: InventoryMovement): Promise<boolean> {
  const { productId, variantId, sourceId, type } = movement;
  if (!sourceId) return false;
  const transfer = transferOf(movement);
  const start = transfer ? `${transfer}:` : `${sourceId}:${type}:`;
  const known = await stockMovements.count(scope, {
    where: 'item = ? AND cause >= ? AND cause < ?',
    params: [variantId || productId, start, `${start.slice(0, -1)};`],
  });
  return known > 0;
}

/** Keeps those that this device lacks. */
async function take(scope: BranchScope, rows: ReadonlyArray<{ record_payload: unknown }>): Promise<void> {
  const found = rows.map(({ record_payload }) => inIsoTime(record_payload as InventoryMovement));
  const own = await stockMovements.getMany(
    scope,
    found.map(({ id }) => id),
  );
  const known = new Map(own.map(({ id, quantityDelta }) => [id, quantityDelta]));
  const news: InventoryMovement[] = [];
  for (const movement of found) {
    const quantity = known.get(movement.id);
    // If two tills took the same goods back, the cloud has counted only what was left to return.
    const isNew =
      quantity === undefined ? !(await isShown(scope, movement)) : quantity !== movement.quantityDelta;
    if (isNew) news.push(movement);
  }
  if (news.length === 0) return;
  await writeTogether(async (together) => {
    await stockMovements.sync.write(
      news.map((record) => ({ record, base: null })),
      together,
    );
    stockMovements.sync.announce(together);
  });
}

export interface WantedMovements {
  /** Only the movements of this item, the newest page of them. */
  item?: StockItem;
  /** All of the branch since then. */
  since?: string;
  /** And before that moment. */
  until?: string;
}

/**
 * Fetches movements that other devices of the branch have made: a device counts with the cloud's sums, and needs them only
 * where somebody asks why. Without a network it has its own.
 */
export async function pullMovements(
  { businessId, branchId }: BranchScope,
  { item, since, until }: WantedMovements,
): Promise<void> {
  if (!isCloudWorkspaceScope(businessId, branchId)) return;
  const cloud = await openCloud();
  if (!cloud) return;
  // Without a network the client would try for seconds, while somebody waits for a list that is here.
  if (!(await isDeviceOnline())) throw new Error('Network request failed');
  const scope = { businessId, branchId };
  for (let start = 0; ; start += ROWS_OF_A_PAGE) {
    let wanted = cloud
      .from('korvel_inventory_movements')
      .select('record_payload')
      .eq('business_id', businessId)
      .eq('branch_id', branchId);
    if (item) wanted = wanted.eq('product_id', item.productId);
    if (item?.variantId) wanted = wanted.eq('variant_id', item.variantId);
    if (since) wanted = wanted.gte('created_at', since);
    if (until) wanted = wanted.lt('created_at', until);
    const { data, error, status } = await wanted
      .order('created_at', { ascending: false })
      .order('id')
      .range(start, start + ROWS_OF_A_PAGE - 1);
    if (error) throw refusalOf(error, status);
    await take(scope, data ?? []);
    if (item || (data ?? []).length < ROWS_OF_A_PAGE) return;
  }
}

/** Another device's movement may be written while this one asks, under a time that has passed by then. */
const UNDER_WAY_MS = 60_000;
interface Heard {
  /** When the cloud was told of the last one that it has answered. */
  until: string;
  /** When this device first heard of that one. */
  at: number;
  /** What was written later than this is asked for. */
  from: string;
}

const ofBranches = new Map<string, Heard>();

/** Fetches what people did to the stock at other devices, and has not been fetched yet. Notices tell of it wherever it was done. */
export async function pullMovementsByHand({ businessId, branchId }: BranchScope): Promise<void> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  if (!cloud) return;
  const key = `${businessId}:${branchId}`;
  const heard = ofBranches.get(key);
  const at = Date.now();
  const { data } = await cloud
    .from('korvel_inventory_movements')
    .select('record_payload, updated_at')
    .eq('business_id', businessId)
    .eq('branch_id', branchId)
    .in('type', TYPES_BY_HAND)
    .gt('updated_at', heard?.from ?? tellsSince())
    .order('updated_at', { ascending: false })
    .limit(ROWS_OF_A_PAGE)
    .throwOnError();
  await take({ businessId, branchId }, data);
  const until = data[0] ? String(data[0].updated_at) : heard?.until;
  if (until === undefined) return;
  if (until !== heard?.until) {
    const from = new Date(Date.parse(until) - UNDER_WAY_MS).toISOString();
    ofBranches.set(key, { until, at, from });
  } else if (Math.abs(at - heard.at) > UNDER_WAY_MS) {
    // Nothing is under way any more: a count of 300 goods is not fetched again with each sale.
    ofBranches.set(key, { ...heard, from: until });
  }
}
