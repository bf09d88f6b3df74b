import type {
  DistributionOrderStatus,
  OnlineOrderStatus,
  ShopStatus,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

/** "out_for_delivery" is read as "Out For Delivery". */
export const friendly = (code: string): string =>
  code.replace(/_/g, ' ').replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());

const TONES: Partial<Record<OnlineOrderStatus | DistributionOrderStatus | ShopStatus, KitStatusTone>> = {
  pending_store_approval: 'warning',
  submitted: 'warning',
  delivered_pending_reconciliation: 'warning',
  completed: 'success',
  reconciled: 'success',
  delivered: 'success',
  published: 'success',
  rejected: 'danger',
  cancelled: 'danger',
  refunded: 'danger',
  draft: 'neutral',
  paused: 'warning',
};

export const statusChip = (status: OnlineOrderStatus | DistributionOrderStatus | ShopStatus) => ({
  label: friendly(status),
  tone: TONES[status] ?? ('info' as const),
});

export const WAYS = { pickup: 'Pickup', store_delivery: 'Store delivery', courier: 'Courier' } as const;

export const SHOP_STATES = [
  { key: 'published', label: 'Published' },
  { key: 'paused', label: 'Paused' },
  { key: 'draft', label: 'Draft' },
] as const satisfies ReadonlyArray<{ key: ShopStatus; label: string }>;
