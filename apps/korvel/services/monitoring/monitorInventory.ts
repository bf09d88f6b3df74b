import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { FeatureSnapshot } from '@/apps/korvel/services/cloud/syncRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { philippineBusinessDate } from '@/platform/values/businessDate';

export type MonitorStockStatus =
  'all' | 'in_stock' | 'low_stock' | 'out_of_stock' | 'expired' | 'not_counted';

export interface MonitorInventoryRecord {
  id: string;
  productId: string;
  variantId?: string;
  name: string;
  categoryName: string;
  sku?: string;
  barcode?: string;
  quantity: number;
  unit: string;
  lowStockThreshold: number;
  status: string;
  lastMovementAt?: string;
}

export interface MonitorInventoryPage {
  kpis: {
    inStock: number;
    lowStock: number;
    outOfStock: number;
    expired: number;
    notCounted: number;
    total: number;
  };
  records: MonitorInventoryRecord[];
  /** The number of items that match, over all pages. */
  filteredCount: number;
  /** Null after the last page. */
  nextOffset: number | null;
  /** Empty: nobody has told anything yet. */
  serverUpdatedAt: string;
}

export interface MonitorInventoryTransfer {
  id: string;
  direction: 'in' | 'out';
  sourceBranchName: string;
  targetBranchName: string;
  itemCount: number;
  totalQuantity: number;
  status: string;
  createdAt: string;
}

export interface MonitorInventoryQuery {
  businessId: string;
  branchId: string;
  query?: string;
  status?: MonitorStockStatus;
  offset?: number;
  limit?: number;
}

async function ask<T>(procedure: string, question: object, offline: string): Promise<T> {
  const cloud = await openCloud();
  if (!cloud) throw new UserActionError(offline);
  const { data, error } = await cloud.rpc(procedure, question).abortSignal(AbortSignal.timeout(15_000));
  if (error) throw new UserActionError(offline);
  return data as T;
}

/** The stock of a branch as the cloud has it. The phone that watches keeps none. */
export const ownerMonitorInventoryService = {
  getPage: ({
    businessId,
    branchId,
    query = '',
    status = 'all',
    offset = 0,
    limit = 50,
  }: MonitorInventoryQuery) =>
    ask<MonitorInventoryPage>(
      'korvel_monitor_inventory_page',
      {
        p_business_id: businessId,
        p_branch_id: branchId,
        p_query: query.trim(),
        p_status: status,
        p_limit: limit,
        p_offset: offset,
      },
      'Live inventory is unavailable while this monitoring phone is offline.',
    ),

  getTransfers: (businessId: string, branchId: string, limit = 10) =>
    ask<MonitorInventoryTransfer[]>(
      'korvel_monitor_inventory_transfers',
      { p_business_id: businessId, p_branch_id: branchId, p_limit: limit },
      'Transfer history is unavailable while this monitoring phone is offline.',
    ),
};

async function countExpired({ businessId, branchId }: BranchScope): Promise<number> {
  const [found] = await readRows<{ count: number }>(
    'SELECT count(*) AS count FROM stock_states WHERE business_id = ? AND branch_id = ? AND first_expiry < ?',
    [businessId, branchId, philippineBusinessDate()],
  );
  return found?.count ?? 0;
}

const recordOf = (row: InventoryRow): MonitorInventoryRecord => ({ ...row, quantity: row.currentStock });

/** The same of the branch whose stock is on this device, with or without a network. */
export const ownInventory = {
  async kpis(branch: BranchScope): Promise<MonitorInventoryPage['kpis']> {
    const [stock, expired] = await Promise.all([inventoryRepository.summary(branch), countExpired(branch)]);
    const {
      total,
      lowStockCount: lowStock,
      outOfStockCount: outOfStock,
      notCountedCount: notCounted,
    } = stock;
    // The rest are in stock: the cloud, too, counts each item once.
    const inStock = Math.max(0, total - lowStock - outOfStock - expired - notCounted);
    return { total, lowStock, outOfStock, expired, notCounted, inStock };
  },

  async page(
    branch: BranchScope,
    { query, status }: { query: string; status: MonitorStockStatus },
    place: { after: string | null; limit: number },
  ): Promise<RecordPage<MonitorInventoryRecord>> {
    // Expired goods stand before those that are about to expire.
    const inventoryStatus = status === 'all' ? undefined : status === 'expired' ? 'expiring' : status;
    const { records, next } = await inventoryRepository.page({ ...branch, query, inventoryStatus }, place);
    if (status === 'in_stock') {
      const plenty = records.filter((row) => row.status === 'normal' || row.status === 'expiring');
      return { records: plenty.map(recordOf), next };
    }
    if (status !== 'expired') return { records: records.map(recordOf), next };
    const expired = records.filter((row) => row.status === 'expired');
    return { records: expired.map(recordOf), next: expired.length < records.length ? null : next };
  },
};

const AMOUNT = /^\s*(-?[\d,]*\.?\d+)\s*(.*)$/;

/** "1,250.5 pc": what follows the number is its unit, whatever digits stand in it. */
function readQuantity(text = ''): { quantity: number; unit: string } {
  const [, amount = '', unit = ''] = AMOUNT.exec(text) ?? [];
  return { quantity: Number(amount.replaceAll(',', '')) || 0, unit: unit || 'pc' };
}

/** The page made of what the branch's own devices have told last, for as long as the cloud can't be asked. */
export function fallbackInventoryPage(feature: FeatureSnapshot | undefined): MonitorInventoryPage {
  const countOf = (label: string) =>
    readQuantity(feature?.kpis.find((kpi) => kpi.label.toLowerCase() === label)?.value).quantity;
  const rows = feature?.rows ?? [];
  return {
    kpis: {
      inStock: countOf('in stock'),
      lowStock: countOf('low stock'),
      outOfStock: countOf('out of stock'),
      expired: countOf('expired'),
      notCounted: countOf('not counted yet'),
      total: countOf('products'),
    },
    records: rows.map(({ id, title, subtitle, value, status }) => {
      const [productId = id, variantId] = id.split(':');
      return {
        ...readQuantity(value),
        id,
        productId,
        variantId: variantId || undefined,
        name: title,
        categoryName: subtitle.split(' · ')[0] || 'Uncategorized',
        lowStockThreshold: 0,
        status: status || 'normal',
      };
    }),
    filteredCount: rows.length,
    nextOffset: null,
    serverUpdatedAt: feature?.sourceUpdatedAt ?? '',
  };
}
