import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Change, Order, OrderDetails, OrderLine } from '@/apps/korvel/offline/orders/types';
import type { CartLine, CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import type { NewItem } from '@/apps/korvel/offline/store/addToLists';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { withCosts } from '@/apps/korvel/services/inventory/soldCosts';
import { menuOfCart } from '@/apps/korvel/services/kitchen/menuService';
import type { Branch } from './changeOrder';
import { orderLineOf, type WantedLines } from './orderLines';

/** The details that a till gives an order, apart from its lines. */
export type GivenDetails = Partial<Omit<OrderDetails, 'number' | 'editor'>>;

/** A cart as an order takes it in. */
export interface OrderCart {
  cart: readonly CartLine[];
  additionalCharges?: readonly CheckoutCharge[];
  details?: GivenDetails;
  /** The order as the cart took it up: what is the same there was not changed here. */
  before?: { details: GivenDetails; seen: readonly string[] };
  replacesSent?: boolean;
}

/** Answers lines with what one of each costs and uses up now. */
export async function withUses(
  branch: Branch,
  lines: ReadonlyArray<NewItem<OrderLine>>,
  together: Together,
): Promise<Array<NewItem<OrderLine>>> {
  const costs = await withCosts(
    branch,
    lines.map(({ id: _, unitPrice: price, quantity: qty, ...goods }) => ({ ...goods, price, qty })),
    together,
  );
  return lines.map((line, index) => ({
    ...line,
    unitCost: costs[index]?.unitCost,
    uses: costs[index]?.uses,
    recipeId: costs[index]?.recipeId,
  }));
}

async function orderLinesOf(branch: Branch, cart: readonly CartLine[], together: Together) {
  const menu = await menuOfCart(branch, cart, together);
  return withUses(
    branch,
    cart.map((line) => orderLineOf(line, menu.get(line.productId))),
    together,
  );
}

/** Answers only the details that were changed: two people who change different ones both keep theirs. */
export function detailsToChange(
  order: Order | undefined,
  wanted: GivenDetails,
  before: GivenDetails = {},
): Change['set'] {
  const known: GivenDetails = order ? readOrder(order).details : {};
  return Object.fromEntries(
    Object.entries(wanted).flatMap(([name, value]) => {
      const field = name as keyof GivenDetails;
      const isSame =
        sameRecord(value ?? null, known[field] ?? null) ||
        (field in before && sameRecord(value ?? null, before[field] ?? null));
      return isSame ? [] : [[field, value ?? null]];
    }),
  );
}

export const changesOf = (set: Change['set'], reason?: string): Array<NewItem<Change>> =>
  Object.keys(set).length > 0 ? [{ set, reason }] : [];

export const wantedOf = async (
  branch: Branch,
  { cart, additionalCharges, before, replacesSent }: OrderCart,
  all: Together,
): Promise<WantedLines> => ({
  lines: await orderLinesOf(branch, cart, all),
  charges: additionalCharges,
  seen: before?.seen,
  replacesSent,
});
