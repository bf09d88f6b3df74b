import type { HardwareQuotationStatus } from '@/apps/korvel/offline/orders/orderLists';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';

export const QUOTATION_CHIPS: Readonly<Record<HardwareQuotationStatus, KitStatusChipProps>> = {
  draft: { label: 'Draft', tone: 'neutral' },
  partially_fulfilled: { label: 'Partially Fulfilled', tone: 'info' },
  fulfilled: { label: 'Fulfilled', tone: 'success' },
  cancelled: { label: 'Cancelled', tone: 'danger' },
};
