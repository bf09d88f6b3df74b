import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

const access = {
  ...readers.deliveries,
  add: ['pos.use', 'deliveries.carry'],
  change: ['pos.use', 'deliveries.carry'],
  remove: [],
  shares: 'sales',
} as const;

export interface RiderProfile extends BusinessRecord {
  branchId: string;
  displayName: string;
  phone?: string;
  vehicleType?: string;
  plateNumber?: string;
  isAvailable: boolean;
  /** False: they ride here no more. */
  active: boolean;
}

export const riders = declareRecords<RiderProfile>({
  name: 'riders',
  domains: ['riders'],
  survivesReset: true,
  access,
  cloud: wholeRecord({ table: 'korvel_riders' }),
});

export type DeliveryStatus = 'assigned' | 'accepted' | 'picked_up' | 'delivered' | 'cancelled' | 'reassigned';

/** One order on its way with one rider. Its id comes from both: two tills that give it to the same rider have done so once. */
export interface RiderAssignment extends BusinessRecord {
  branchId: string;
  riderId: string;
  /** The order, or the sale that was paid at the counter. */
  orderId: string;
  orderNumber: string;
  customerName?: string;
  customerPhone?: string;
  address?: string;
  note?: string;
  /** Pesos that the customer has yet to pay. */
  toCollect: number;
  /** Nobody wants the order any more: it goes back to the shop. */
  isCalledOff?: boolean;
  /** How long the lists of the order were when `toCollect` was read from them. */
  billKnown?: number;
  status: DeliveryStatus;
  assignedAt: string;
  assignedBy?: string;
  acceptedAt?: string;
  pickedUpAt?: string;
  completedAt?: string;
  cancelledAt?: string;
}

export const ACTIVE: ReadonlySet<DeliveryStatus> = new Set(['assigned', 'accepted', 'picked_up']);

export const deliveries = declareRecords<RiderAssignment>({
  name: 'deliveries',
  domains: ['riders'],
  columns: {
    rider: ({ riderId }) => riderId,
    order_id: ({ orderId }) => orderId,
    is_active: ({ status }) => ACTIVE.has(status),
    assigned_at: ({ assignedAt }) => assignedAt,
  },
  indexes: ['branch_id, assigned_at', 'branch_id, is_active', 'order_id'],
  access,
  cloud: wholeRecord({ table: 'korvel_deliveries' }),
});

/** The place where a rider was last, under the rider's id: only while somebody waits for them. */
export interface RiderPlace extends BusinessRecord {
  branchId: string;
  latitude: number;
  longitude: number;
  accuracyMeters?: number;
  recordedAt: string;
}

export const riderPlaces = declareRecords<RiderPlace>({
  name: 'rider_places',
  domains: ['riders'],
  access,
  cloud: wholeRecord({ table: 'korvel_rider_places' }),
});
