import type { CateringBooking } from '@/apps/korvel/services/orders/cateringBooking';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';

/** How much of it is paid, in a word. */
export function paidChipOf({ status, balanceDue, amountPaid }: CateringBooking): KitStatusChipProps {
  if (status === 'cancelled') return { label: 'Voided', tone: 'danger' };
  if (balanceDue <= 0) return { label: 'Paid', tone: 'success' };
  return amountPaid > 0 ? { label: 'Partially Paid', tone: 'warning' } : { label: 'Unpaid', tone: 'danger' };
}

/** Says of the kitchen only what somebody has to know: one that was told needs no mention. */
export const kitchenChipOf = ({ kitchenDispatchState }: CateringBooking): KitStatusChipProps | undefined =>
  kitchenDispatchState === 'failed' ? { label: 'Kitchen not told', tone: 'danger' } : undefined;
