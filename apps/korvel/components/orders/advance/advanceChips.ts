import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import { isFulfilledByRelease } from '@/apps/korvel/services/orders/advanceOrderFulfillment';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';

const STATES: Readonly<Record<AdvanceOrder['status'], KitStatusChipProps>> = {
  pending: { label: 'Scheduled', tone: 'neutral' },
  queued: { label: 'In the kitchen', tone: 'info' },
  preparing: { label: 'Being prepared', tone: 'info' },
  ready: { label: 'Ready', tone: 'success' },
  completed: { label: 'Handed over', tone: 'success' },
  cancelled: { label: 'Voided', tone: 'danger' },
};

const RELEASED: Readonly<Partial<Record<AdvanceOrder['fulfillment'], KitStatusChipProps>>> = {
  picked_up: { label: 'Picked up', tone: 'success' },
  out_for_delivery: { label: 'Out for delivery', tone: 'info' },
  delivered: { label: 'Delivered', tone: 'success' },
};

/** Says in a word where an order for another day is: what goes wrong comes before everything else. */
export function advanceChipOf(order: AdvanceOrder): KitStatusChipProps {
  const { status, fulfillment, kitchenDispatchError, readyDate } = order;
  if (kitchenDispatchError && status === 'pending') return { label: 'Kitchen not told', tone: 'danger' };
  const released = isFulfilledByRelease(order) ? RELEASED[fulfillment] : undefined;
  if (released) return released;
  const isLate = status !== 'completed' && status !== 'cancelled' && readyDate < philippineBusinessDate();
  return isLate ? { label: 'Late', tone: 'danger' } : STATES[status];
}
