import type { DebtQuery } from '@/apps/korvel/offline/customers/debtPart';
import { orders } from './orderRecords';

/**
 * The debts of orders of some kinds, off an index that has no others. A party is owed once its day is over.
 */
export const debtsOfOrders =
  (kinds: string): DebtQuery =>
  (of) =>
    `SELECT customer_id AS customer, owed AS amount, owed_by AS due FROM ${orders.name}
     WHERE owed > 0 AND ${kinds} AND (kind <> 'catering' OR due_at < ?3) AND ${of(orders.name, 'customer_id')}`;
