import { type AdditionsTo, addToLists } from '@/apps/korvel/offline/store/addToLists';
import type { Order } from './records';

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

export type { NewItem } from '@/apps/korvel/offline/store/addToLists';
export type Additions = AdditionsTo<Order, (typeof ORDER_LISTS)[number]>;

/** The order with these items behind all that are known; the very same where it has them already. */
export const addItems = (order: Order, additions: Additions, deviceId: string): Order =>
  addToLists(order, ORDER_LISTS, additions, deviceId);
