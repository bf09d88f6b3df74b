import type { CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import { type AdditionsTo, addToLists, type NewItem } from '@/apps/korvel/offline/store/addToLists';
import type { Order, OrderLine } from './types';

const ORDER_LISTS = [
  'lines',
  'sends',
  'payments',
  'releases',
  'turns',
  'changes',
  'receipts',
  'issues',
  'answers',
] as const;

export type Additions = AdditionsTo<Order, (typeof ORDER_LISTS)[number]>;

/** The order with these items behind all that are known; the very same where it has them already. */
export const addItems = (order: Order, additions: Additions, deviceId: string): Order =>
  addToLists(order, ORDER_LISTS, additions, deviceId);

/** Fees and item discounts stand among the lines: two tills may each add one. */
export const lineOfCharge = (charge: CheckoutCharge): NewItem<OrderLine> => ({
  id: charge.id,
  catalogItemId: charge.id,
  productId: charge.id,
  name: charge.label,
  quantity: 1,
  unitPrice: charge.amount,
  inventoryPolicy: 'none',
  charge,
});
