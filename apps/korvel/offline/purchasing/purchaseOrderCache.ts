import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { PurchaseOrder, PurchaseOrderEvent, PurchaseOrderOperation, Supplier } from './records';

export interface PurchaseOrderCache {
  suppliers: Supplier[];
  purchaseOrders: PurchaseOrder[];
  /** By purchase order. */
  timeline: Record<string, PurchaseOrderEvent[]>;
  syncQueue: PurchaseOrderOperation[];
  updatedAt: string;
}

export const localSupplierPlaceholders: readonly Supplier[] = [
  {
    id: 'supplier-local-general',
    businessId: 'local-business',
    branchId: 'main-branch',
    name: 'General Supplier',
    phone: '09170000000',
    status: 'active',
    isDefault: true,
  },
];

export const getSeedPurchaseOrderCache = (): PurchaseOrderCache => ({
  suppliers: [...localSupplierPlaceholders],
  purchaseOrders: [],
  timeline: {},
  syncQueue: [],
  updatedAt: new Date().toISOString(),
});

const store = createJsonStore<PurchaseOrderCache>({
  key: 'korvel.purchase-orders.cache.v2',
  defaults: getSeedPurchaseOrderCache,
  normalize(stored) {
    const cache = overDefaults(getSeedPurchaseOrderCache(), stored);
    return { ...cache, timeline: cache.timeline ?? {} };
  },
  withoutBranch(cache, branch) {
    const purchaseOrders = cache.purchaseOrders.filter(notOfBranch(branch));
    const remaining = new Set(purchaseOrders.map(({ id }) => id));
    return {
      ...cache,
      suppliers: cache.suppliers.filter(notOfBranch(branch)),
      purchaseOrders,
      timeline: Object.fromEntries(Object.entries(cache.timeline).filter(([id]) => remaining.has(id))),
      syncQueue: cache.syncQueue.filter(({ purchaseOrderId }) => remaining.has(purchaseOrderId)),
    };
  },
});

export const loadPurchaseOrderCache = (): Promise<PurchaseOrderCache> => store.load();

export const savePurchaseOrderCache = (cache: PurchaseOrderCache): Promise<PurchaseOrderCache> =>
  store.save(cache);

/** Resolves with what the updater answered; what is stored also carries the time of the change. */
export async function updatePurchaseOrderCache(
  updater: (current: PurchaseOrderCache) => PurchaseOrderCache | Promise<PurchaseOrderCache>,
): Promise<PurchaseOrderCache> {
  let answered: PurchaseOrderCache | undefined;
  const saved = await store.update(async (current) => {
    answered = await updater(current);
    return { ...answered, updatedAt: new Date().toISOString() };
  });
  return answered ?? saved;
}

export const resetPurchaseOrderCacheAfterDataReset = (): void => store.forget();
