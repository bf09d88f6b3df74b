import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type DeliveredLine,
  type DistributionListing,
  type DistributionOrder,
  type DistributionOrderLine,
  type DistributionOrderStatus,
  type DistributionStore,
  distributionListings,
  distributionOrderLines,
  distributionOrders,
  distributionStores,
  type ShopStatus,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import { openShop, saveShop } from './saveShop';
import { changeShop } from './shopCloud';
import { shopGoods } from './shopGoods';
import { changeOrder, type ShopOrderDetails, shopOrders } from './shopOrders';

const NEXT: Partial<Record<DistributionOrderStatus, DistributionOrderStatus>> = {
  submitted: 'confirmed',
  confirmed: 'picking',
  picking: 'loaded',
  loaded: 'out_for_delivery',
  out_for_delivery: 'delivered_pending_reconciliation',
};
export const nextDistributionStatus = (status: DistributionOrderStatus) => NEXT[status];

const isOpenOrder = "status NOT IN ('reconciled', 'rejected', 'cancelled')";

export interface DistributionOverview {
  /** Absent until it is opened. */
  store?: DistributionStore;
  published: number;
  open: number;
  toReconcile: number;
}

export type DistributionOrderDetails = ShopOrderDetails<DistributionOrder, DistributionOrderLine>;

export interface NewDistributionStore {
  displayName: string;
  slug?: string;
  contactPhone?: string;
  pickupAddress?: string;
}

/** The owner's changes to something that is offered. Undefined: as it was; null: as in the catalogue. */
export interface ListingChanges {
  wholesalePrice?: number | null;
  internalCost?: number | null;
  stockOnHand?: number | null;
  minimumQuantity?: number | null;
  orderMultiple?: number | null;
  salesModes?: DistributionListing['salesModes'];
}

const LISTING_COLUMNS = {
  wholesalePrice: 'wholesale_price',
  internalCost: 'internal_cost',
  stockOnHand: 'stock_on_hand',
  minimumQuantity: 'minimum_quantity',
  orderMultiple: 'order_multiple',
  salesModes: 'sales_modes',
} as const;

/** The shop where other stores order by the case, before the truck comes. */
export const distributionService = {
  goods: shopGoods('distribution', distributionListings),
  ...shopOrders({
    orders: distributionOrders,
    orderLines: distributionOrderLines,
    isOpen: isOpenOrder,
    courierOffline: 'Connect to record the courier booking.',
  }),

  async overview(branch: BranchScope): Promise<DistributionOverview> {
    const [[store], published, open, toReconcile] = await Promise.all([
      distributionStores.find(branch, { limit: 1 }),
      distributionService.goods.countPublished(branch),
      distributionOrders.count(branch, { where: isOpenOrder }),
      distributionOrders.count(branch, { where: "status = 'delivered_pending_reconciliation'" }),
    ]);
    return { store, published, open, toReconcile };
  },

  createStore: (branch: BranchScope, store: NewDistributionStore): Promise<void> =>
    openShop(branch, 'distribution', { ...store, status: 'published' }),

  saveStore: (branch: BranchScope, changes: Partial<NewDistributionStore & { description: string }>) =>
    saveShop(branch, 'distribution', changes),

  setStoreStatus: (branch: BranchScope, status: ShopStatus): Promise<void> =>
    saveShop(branch, 'distribution', { status }),

  /**
   * Changes a listing. Only what was changed goes there: the stock of ten minutes ago is nobody's to write.
   */
  async updatePublication(branch: BranchScope, id: string, changes: ListingChanges): Promise<void> {
    const to = Object.entries(LISTING_COLUMNS).flatMap(([name, column]): Array<[string, unknown]> => {
      const value = changes[name as keyof ListingChanges];
      return value === undefined ? [] : [[column, value]];
    });
    if (changes.salesModes) to.push(['allow_preorder', changes.salesModes.includes('preorder')]);
    if (to.length === 0) return;
    await changeShop(
      branch,
      { change: 'korvel_distribution_publications', id, branch, to: Object.fromEntries(to) },
      'Changing what your shop shows needs an internet connection.',
    );
  },

  setOrderStatus: (branch: BranchScope, orderId: string, status: DistributionOrderStatus): Promise<void> =>
    changeOrder(
      branch,
      'distribution',
      { orderId, action: 'status', status },
      'Connect to update the distributor order.',
    ),

  /**
   * Stores what was delivered. The order stays as it was asked for; the bill at the till follows the
   * delivery.
   */
  reconcileDelivery: (
    branch: BranchScope,
    orderId: string,
    deliveredLines: readonly DeliveredLine[],
    notes?: string,
  ): Promise<void> =>
    changeOrder(
      branch,
      'distribution',
      { orderId, action: 'reconcile', deliveredLines, notes },
      'Connect to reconcile the distributor delivery.',
    ),
};
