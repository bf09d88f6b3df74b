import type { SupplyStatus, SupplyTrailItem } from '@/apps/korvel/services/supplies/supplyTrail';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

export const supplyStatusMeta: Readonly<Record<SupplyStatus, { label: string; tone: KitStatusTone }>> = {
  matched: { label: 'Matched', tone: 'success' },
  needs_review: { label: 'Needs review', tone: 'danger' },
  count_needed: { label: 'Count needed', tone: 'neutral' },
  unexplained_movement: { label: 'Unexplained', tone: 'danger' },
};

/** What was counted, else what should be there. */
export const onHandOf = ({ physicalCount, expectedClosing }: SupplyTrailItem): number =>
  physicalCount ?? expectedClosing;

/** Somebody has to look at it: less or more than there should be, nearly gone, or moved for no reason. */
export const isException = ({ status, supply }: SupplyTrailItem): boolean =>
  status === 'needs_review' ||
  status === 'unexplained_movement' ||
  supply.status === 'low_stock' ||
  supply.status === 'out_of_stock';
