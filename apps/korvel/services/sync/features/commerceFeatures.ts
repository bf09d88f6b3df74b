import type { FeatureRow, FeatureSnapshot } from '@/apps/korvel/services/cloud/syncRegistry';
import {
  featureMoney,
  featureTime,
  MAX_FEATURE_ROWS,
  newestFirst,
  plural,
  sourceTimeOf,
  sumOf,
} from './featureFormats';

type Feature = Omit<FeatureSnapshot, 'featureKey'>;

export interface MonitoredSale {
  id: string;
  transactionNumber: string;
  receiptNumber?: string;
  status: string;
  items: readonly unknown[];
  payments: ReadonlyArray<{ method: string }>;
  total: number;
  customerName?: string;
  voidedAt?: string;
  updatedAt?: string;
  createdAt?: string;
}

/** Ids, transaction numbers and receipt numbers that other records know to be voided. */
export type VoidedReferences = ReadonlySet<string>;

const isVoided = (sale: MonitoredSale, voided: VoidedReferences) =>
  sale.status === 'voided' ||
  [sale.id, sale.transactionNumber, sale.receiptNumber].some(
    (reference) => reference && voided.has(reference),
  );

function saleRow(sale: MonitoredSale, voided: VoidedReferences, subtitle: string): FeatureRow {
  const isVoid = isVoided(sale, voided);
  return {
    id: sale.id,
    title: `${isVoid ? 'VOIDED · ' : ''}${sale.receiptNumber || sale.transactionNumber}`,
    subtitle,
    value: `${isVoid ? '−' : ''}${featureMoney(sale.total)}`,
    meta: featureTime(sale.voidedAt ?? sale.updatedAt ?? sale.createdAt),
    status: isVoid ? 'voided' : sale.status,
  };
}

function saleFigures(sales: readonly MonitoredSale[], voided: VoidedReferences) {
  const completed = sales.filter((sale) => !isVoided(sale, voided));
  return [
    { label: 'Sales', value: String(completed.length) },
    { label: 'Total', value: featureMoney(sumOf(completed, (sale) => sale.total)) },
    { label: 'Voided', value: String(sales.length - completed.length) },
  ];
}

export function posFeature(sales: readonly MonitoredSale[], voided: VoidedReferences): Feature {
  const methods = (sale: MonitoredSale) => sale.payments.map(({ method }) => method.toUpperCase()).join(', ');
  return {
    title: 'Point of sale',
    summary: 'The latest sales at the counter.',
    kpis: saleFigures(sales, voided),
    rows: newestFirst(sales)
      .slice(0, MAX_FEATURE_ROWS)
      .map((sale) => saleRow(sale, voided, `${plural(sale.items.length, 'line')} · ${methods(sale)}`)),
    sourceUpdatedAt: sourceTimeOf(sales),
  };
}

export function transactionsFeature(sales: readonly MonitoredSale[], voided: VoidedReferences): Feature {
  return {
    title: 'Transactions',
    summary: 'Completed and voided sales of the branch.',
    kpis: saleFigures(sales, voided),
    rows: newestFirst(sales)
      .slice(0, MAX_FEATURE_ROWS)
      .map((sale) => saleRow(sale, voided, sale.customerName || `${sale.items.length} items`)),
    sourceUpdatedAt: sourceTimeOf(sales),
  };
}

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
): Feature {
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
    ],
    rows: byMovement.slice(0, MAX_FEATURE_ROWS).map(({ item }) => ({
      id: `${item.productId}:${item.variantId ?? ''}`,
      title: item.name,
      subtitle: `${item.categoryName} · alert at ${item.lowStockThreshold}`,
      value: `${item.currentStock} ${item.unit}`,
      meta: item.lastMovementAt ? featureTime(item.lastMovementAt) : 'No movement',
      status: item.status,
    })),
    sourceUpdatedAt: sourceTimeOf(byMovement),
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
): Feature {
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
    sourceUpdatedAt: sourceTimeOf(drawers),
  };
}
