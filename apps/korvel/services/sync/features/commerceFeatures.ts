import type { ToldFeature } from '@/apps/korvel/services/cloud/syncRegistry';
import { featureMoney, featureTime, MAX_FEATURE_ROWS, newestFirst, sumOf } from './featureFormats';

export interface MonitoredStock {
  productId: string;
  variantId?: string;
  name: string;
  categoryName: string;
  lowStockThreshold: number;
  currentStock: number;
  unit: string;
  lastMovementAt?: string;
  status: string;
}

/** `statuses` names the item states that count as low, out and expired. The owner's screen reads the labels back. */
export function inventoryFeature(
  items: readonly MonitoredStock[],
  statuses: { low: string; out: string; expired: string },
): ToldFeature {
  const count = (status: string) => items.filter((item) => item.status === status).length;
  const byMovement = newestFirst(items.map((item) => ({ item, updatedAt: item.lastMovementAt })));
  return {
    title: 'Inventory',
    summary: 'Stock on hand and what runs low.',
    kpis: [
      { label: 'Products', value: String(items.length) },
      { label: 'In stock', value: String(items.filter((item) => item.currentStock > 0).length) },
      { label: 'Low stock', value: String(count(statuses.low)) },
      { label: 'Out of stock', value: String(count(statuses.out)) },
      { label: 'Expired', value: String(count(statuses.expired)) },
      { label: 'Not counted yet', value: String(count('not_counted')) },
    ],
    rows: byMovement.slice(0, MAX_FEATURE_ROWS).map(({ item }) => ({
      id: `${item.productId}:${item.variantId ?? ''}`,
      title: item.name,
      subtitle: `${item.categoryName} · alert at ${item.lowStockThreshold}`,
      // For what nobody has counted, the status says enough.
      value: item.status === 'not_counted' ? '' : `${item.currentStock} ${item.unit}`,
      meta: item.lastMovementAt ? featureTime(item.lastMovementAt) : 'No movement',
      status: item.status,
    })),
  };
}

export interface MonitoredDrawer {
  posUnitId: string;
  shiftId: string;
  cashierName?: string;
  shiftStatus?: string;
  actualCash?: number;
  expectedCash?: number;
  variance: number;
  lastSyncedAt?: string;
  updatedAt?: string;
}

export function cashboxFeature(
  drawers: readonly MonitoredDrawer[],
  posUnits: ReadonlyArray<{ id: string; name: string }>,
): ToldFeature {
  const nameOf = new Map(posUnits.map((unit) => [unit.id, unit.name]));
  return {
    title: 'Cash drawers',
    summary: 'Counted and expected cash of every counter.',
    kpis: [
      { label: 'Drawers', value: String(drawers.length) },
      { label: 'Expected cash', value: featureMoney(sumOf(drawers, (drawer) => drawer.expectedCash)) },
      { label: 'Counted cash', value: featureMoney(sumOf(drawers, (drawer) => drawer.actualCash)) },
    ],
    rows: newestFirst(drawers)
      .slice(0, MAX_FEATURE_ROWS)
      .map((drawer) => ({
        id: `${drawer.posUnitId}:${drawer.shiftId}`,
        title: nameOf.get(drawer.posUnitId) || drawer.posUnitId || 'POS',
        subtitle: `${drawer.cashierName || 'No cashier'} · ${drawer.shiftStatus || 'open'}`,
        value: `${featureMoney(drawer.actualCash)} counted`,
        meta: `${featureMoney(drawer.expectedCash)} expected · ${featureTime(drawer.lastSyncedAt ?? drawer.updatedAt)}`,
        status: drawer.variance ? 'variance' : 'balanced',
      })),
  };
}
