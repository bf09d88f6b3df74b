import type { StockCountItem, StockCountStatus } from '@/apps/korvel/offline/inventory/stockCountRecords';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import { countedUnit } from '@/platform/values/countedUnit';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';
import { colors } from '@/ui/tokens';

export const countStatusMeta: Readonly<Record<StockCountStatus, { label: string; tone: KitStatusTone }>> = {
  draft: { label: 'Draft', tone: 'neutral' },
  submitted_for_review: { label: 'Submitted', tone: 'info' },
  needs_review: { label: 'Needs Review', tone: 'warning' },
  approved: { label: 'Approved', tone: 'success' },
  rejected: { label: 'Rejected', tone: 'danger' },
};

/** Says what a count has done to the stock by now. */
export const countOutcomes: Readonly<Partial<Record<StockCountStatus, string>>> = {
  submitted_for_review: 'Stock count submitted for review. No inventory was adjusted.',
  needs_review: 'Stock count submitted for review. No inventory was adjusted.',
  approved: 'Stock count approved. Variances were applied once to inventory.',
  rejected: 'Stock count rejected without changing inventory.',
};

export const varianceText = ({ variance, unit }: StockCountItem): string =>
  `${variance > 0 ? '+' : ''}${formatQuantity(variance)} ${countedUnit(variance, unit)}`;

/** A few pieces are a slip of the pen, more is a question. */
export function varianceColor({ variance }: StockCountItem): string {
  if (variance === 0) return colors.success;
  return Math.abs(variance) <= 5 ? colors.warning : colors.danger;
}
