import type { PlenboQuotationLine, QuotationStatus } from '@/apps/korvel/offline/orders/quotations/quotation';
import type { JobOrderStatus } from '@/apps/korvel/offline/orders/quotations/readPaper';
import { countedUnit } from '@/platform/values/countedUnit';
import type { KitStatusChipProps, KitStatusTone } from '@/ui/kit/KitStatusChip';

/** "revision_draft": "Revision draft". */
const wordsOf = (key: string) => key.charAt(0).toUpperCase() + key.slice(1).replaceAll('_', ' ');

const TONES: Readonly<Partial<Record<QuotationStatus | JobOrderStatus, KitStatusTone>>> = {
  sent: 'info',
  viewed: 'info',
  revision_draft: 'warning',
  accepted: 'success',
  rejected: 'danger',
  expired: 'warning',
  cancelled: 'danger',
  partially_converted: 'success',
  converted: 'success',
  in_progress: 'info',
  completed: 'success',
};

/** "5 sacks": of feeds, a bare 5 may be kilos. */
export const quantityText = ({ quantity, unit = '' }: PlenboQuotationLine): string =>
  `${quantity} ${countedUnit(quantity, unit)}`;

export const quotationChip = (status: QuotationStatus | JobOrderStatus): KitStatusChipProps => ({
  label: wordsOf(status),
  tone: TONES[status] ?? 'neutral',
});

const QUOTATION_STATUSES = [
  'draft',
  'generated',
  'sent',
  'viewed',
  'revision_draft',
  'revised',
  'accepted',
  'rejected',
  'expired',
  'partially_converted',
  'converted',
  'cancelled',
] as const satisfies readonly QuotationStatus[];

export const statusOptions = QUOTATION_STATUSES.map((key) => ({ key, label: wordsOf(key) }));
