import { countNames } from '@/apps/korvel/offline/pos/alikeGoods';
import type { OrderType } from '@/apps/korvel/offline/pos/types';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { linesOfRow, type OrderRow, type PrepStatus } from '@/apps/korvel/services/orders/rows/orderRow';
import { orderTypeIn, orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { writtenAs } from '@/platform/values/businessDate';
import { writeQuantity } from '@/platform/values/typedQuantity';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';

/** "Pandesal ×2 · Kape ×1" */
export const goodsText = (row: OrderRow): string =>
  countNames(linesOfRow(row))
    .map(({ name, quantity }) => `${name} ×${writeQuantity(quantity)}`)
    .join(' · ');

/** "partially_paid" is read "Partially Paid". */
export const inCapitals = (key: string): string =>
  key
    .split('_')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

export const PREP_CHIPS: Readonly<Record<PrepStatus, KitStatusChipProps>> = {
  not_sent: { label: 'Not sent' },
  sent: { label: 'Sent to KDS', tone: 'info' },
  prepping: { label: 'Prepping', tone: 'warning' },
  completed: { label: 'Completed', tone: 'success' },
};

const KEYED_STATUSES: Readonly<Record<string, string>> = { draft: 'draft_order', open: 'open_order' };

/** Names the status of an order. A draft is one that nothing was paid of: nobody is still writing it. */
export function useStatusText(): (status: string) => string {
  const say = useVisibleText();
  const textOf = useKeyedText();
  return (status) => {
    const key = KEYED_STATUSES[status];
    return key ? textOf(key) : say(inCapitals(status));
  };
}

const STATUS_TONES: Readonly<Record<string, KitStatusChipProps['tone']>> = {
  voided: 'danger',
  refunded: 'danger',
  partially_refunded: 'warning',
  partially_paid: 'info',
  paid: 'success',
  completed: 'success',
};

export const statusChipOf = (
  { status }: OrderRow,
  textOf: ReturnType<typeof useStatusText>,
): KitStatusChipProps => ({
  label: textOf(status),
  tone: STATUS_TONES[status] ?? 'warning',
});

export const typeLabel = (type: OrderType | 'event', vertical: BusinessVerticalId): string =>
  type === 'event'
    ? 'Event'
    : (orderTypesOf(vertical).find(({ id }) => id === orderTypeIn(vertical, type))?.label ?? '');

/** "Jan 5, 3:07 PM", or as it is stored. */
export const momentOf = writtenAs({ month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' });

/** "0:47" since somebody ordered. */
export function waitingText(since: string, now: number): string {
  const minutes = Math.max(0, Math.floor((now - Date.parse(since)) / 60_000));
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;
}
