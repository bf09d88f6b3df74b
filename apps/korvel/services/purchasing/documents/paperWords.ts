import { lengthOf } from '@/apps/korvel/offline/pos/measureWords';
import type { PurchaseOrderItem, PurchaseOrderStatus } from '@/apps/korvel/offline/purchasing/types';
import { dayText } from '@/platform/values/businessDate';
import { joined } from '@/platform/values/filledText';
import { formatAmount } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { longDayText } from '@/platform/values/timeTexts';

/** "Dec 24, 2026" */
export const shortDate = (date: string | undefined): string => sayOnPaper(dayText(date) || '—');
/** "December 24, 2026" */
export const longDate = (date: string | undefined): string => sayOnPaper(longDayText(date) || '—');

/** A cost that nobody has confirmed yet is none of 0. */
export const costText = (amount: number | null | undefined, sign: '₱' | 'PHP ' = '₱'): string =>
  typeof amount === 'number' && Number.isFinite(amount) ? sign + formatAmount(amount) : sayOnPaper('TBD');

/** 10, 2.5: a sum of parts of a piece may end in a hair too many. */
export const plainNumber = (quantity: number): string => String(Math.round(quantity * 1e6) / 1e6);

/** How a status is called, on screens too. */
export const ORDER_STATUS_LABELS = {
  draft: 'Draft',
  sent: 'Sent',
  partially_received: 'Partially received',
  received: 'Received',
  closed: 'Closed',
  cancelled: 'Cancelled',
} satisfies Readonly<Record<PurchaseOrderStatus, string>>;

export const statusText = (status: PurchaseOrderStatus): string =>
  sayOnPaper(ORDER_STATUS_LABELS[status] ?? status);

/** One sheet may be on an order in red and in blue, and in several lengths. */
export const nameOfLine = ({
  productName,
  productColor,
  lengthPerUnitM: lengthMeters,
}: Pick<PurchaseOrderItem, 'productName' | 'productColor' | 'lengthPerUnitM'>): string =>
  joined(productName, productColor, lengthMeters !== undefined && lengthOf({ lengthMeters }));
