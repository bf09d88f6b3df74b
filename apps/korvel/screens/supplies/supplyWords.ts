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
