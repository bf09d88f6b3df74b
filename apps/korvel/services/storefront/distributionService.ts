import type { RecordPage } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type CourierBooking,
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
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openShop, saveShop } from './saveShop';
import { changeShop, fetchShops } from './shopCloud';
import { shopGoods } from './shopGoods';
import { bookCourier, courierOf, type ManualCourierBooking } from './shopOrders';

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

export interface DistributionOrderDetails {
  order: DistributionOrder;
  lines: DistributionOrderLine[];
  courier?: CourierBooking;
}

/** What came of a line that was asked for, or something that came in addition. */
export type DeliveredLine = { quantity: number; unitPrice: number; reason?: string } & (
  | { lineId: string }
  | { productId: string; variantId?: string; productName: string }
);

export interface NewDistributionStore {
  displayName: string;
  slug?: string;
  contactPhone?: string;
  pickupAddress?: string;
}

/** What the owner changes of something that is offered. Undefined: as it was; null: as in the catalogue. */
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

const ORDER_ACTION = 'korvel-distribution-order-action';

/** The shop where other stores order by the case, before the truck comes. */
export const distributionService = {
  goods: shopGoods('distribution', distributionListings),

  async overview(branch: BranchScope): Promise<DistributionOverview> {
    const [[store], published, open, toReconcile] = await Promise.all([
      distributionStores.find(branch, { limit: 1 }),
      distributionService.goods.countPublished(branch),
      distributionOrders.count(branch, { where: isOpenOrder }),
      distributionOrders.count(branch, { where: "status = 'delivered_pending_reconciliation'" }),
    ]);
    return { store, published, open, toReconcile };
  },

  refreshWorkspace: fetchShops,

  createStore: (branch: BranchScope, store: NewDistributionStore): Promise<void> =>
    openShop(branch, 'distribution', { ...store, status: 'published' }),

  saveStore: (branch: BranchScope, changes: Partial<NewDistributionStore & { description: string }>) =>
    saveShop(branch, 'distribution', changes),

  setStoreStatus: (branch: BranchScope, status: ShopStatus): Promise<void> =>
    saveShop(branch, 'distribution', { status }),

  /** Only what was changed goes there: the stock of ten minutes ago is nobody's to write. */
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

  pageOrders: (
    branch: BranchScope,
    isOpen: boolean,
    place: { after?: string | null; limit?: number },
  ): Promise<RecordPage<DistributionOrder>> =>
    distributionOrders.page(branch, {
      by: 'submitted_at',
      descending: true,
      where: isOpen ? isOpenOrder : `NOT (${isOpenOrder})`,
      ...place,
    }),

  async order(branch: BranchScope, id: string): Promise<DistributionOrderDetails | undefined> {
    const [order, lines, courier] = await Promise.all([
      distributionOrders.get(branch, id),
      distributionOrderLines.find(branch, { where: 'order_id = ?', params: [id] }),
      courierOf(branch, id),
    ]);
    return order && { order, lines, courier };
  },

  async setOrderStatus(branch: BranchScope, orderId: string, status: DistributionOrderStatus): Promise<void> {
    const { businessId, branchId } = branch;
    await changeShop(
      branch,
      { function: ORDER_ACTION, body: { businessId, branchId, orderId, action: 'status', status } },
      'Connect to update the distributor order.',
    );
  },

  /** What was asked for stays as it was; the bill at the till follows what was delivered. */
  async reconcileDelivery(
    branch: BranchScope,
    orderId: string,
    deliveredLines: readonly DeliveredLine[],
    notes?: string,
  ): Promise<void> {
    const { businessId, branchId } = branch;
    const body = { businessId, branchId, orderId, action: 'reconcile', deliveredLines, notes };
    await changeShop(
      branch,
      { function: ORDER_ACTION, body },
      'Connect to reconcile the distributor delivery.',
    );
  },

  async bookManualCourier(branch: BranchScope, orderId: string, booking: ManualCourierBooking) {
    const details = await distributionService.order(branch, orderId);
    if (!details) throw new UserActionError('This order is not here any more.');
    const { order, lines } = details;
    const offline = 'Connect to record the courier booking.';
    await bookCourier({ branch, order, lineCount: lines.length, booking, offline });
  },
};
