import { formatQuantity, quantityOf } from '@/apps/korvel/screens/inventory/stockWords';
import type { SupplyStatus, SupplyTrailItem } from '@/apps/korvel/services/supplies/supplyTrail';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

export const supplyStatusMeta: Readonly<Record<SupplyStatus, { label: string; tone: KitStatusTone }>> = {
  matched: { label: 'Matched', tone: 'success' },
  needs_review: { label: 'Needs review', tone: 'danger' },
  count_needed: { label: 'Count needed', tone: 'neutral' },
  unexplained_movement: { label: 'Unexplained', tone: 'danger' },
};

const quantityIn = ({ supply }: SupplyTrailItem, currentStock: number): string =>
  quantityOf({ currentStock, status: supply.status });

/** Says what was counted, else what should be there. */
export const onHandText = (item: SupplyTrailItem): string =>
  quantityIn(item, item.physicalCount ?? item.expectedClosing);

export const expectedText = (item: SupplyTrailItem): string => quantityIn(item, item.expectedClosing);

export const openingText = (item: SupplyTrailItem): string => quantityIn(item, item.openingQuantity);

/** Says what a count found, or a dash where there was none. */
export const countText = (quantity: number | undefined): string =>
  quantity === undefined ? '–' : formatQuantity(quantity);
