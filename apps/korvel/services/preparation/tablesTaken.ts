import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { OrderDetails } from '@/apps/korvel/offline/orders/types';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { findOpenOrders } from '@/apps/korvel/services/orders/verticalPosService';
import { placeOf } from './kitchenCards';

type Place = Partial<Pick<OrderDetails, 'orderType' | 'tableLabel'>>;

/** "7" for "Table 7", "mesa 7" and "7"; none for a counter, and for what is carried home. */
function tableIn(place: Place): string | undefined {
  const found = placeOf(place);
  return typeof found === 'string' ? undefined : found.table.trim().toLowerCase();
}

export const tablesTaken = async (branch: Branch): Promise<string[]> =>
  (await findOpenOrders(branch)).flatMap((order) => tableIn(readOrder(order).details) ?? []);

export interface BillAtTable {
  id: string;
  table: string;
  balance: number;
  /** It holds for whatever joins the bill, in place of a discount of its own. */
  hasDiscount: boolean;
}

/**
 * The open bill of others at a table. Two parties may share one; a second bill that nobody knew of stays unpaid. None where the
 * bill sits there already.
 */
export async function billAtTable(
  branch: Branch,
  place: Place,
  ownId?: string,
): Promise<BillAtTable | undefined> {
  const table = tableIn(place);
  if (!table) return undefined;
  const there = (await findOpenOrders(branch)).filter((order) => tableIn(readOrder(order).details) === table);
  const [other] = there;
  if (!other || there.some(({ id }) => id === ownId)) return undefined;
  const { balance, details } = readOrder(other);
  return { id: other.id, table, balance: Math.max(0, balance), hasDiscount: details.discount !== undefined };
}
