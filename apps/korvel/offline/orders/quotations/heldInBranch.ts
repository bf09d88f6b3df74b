import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { OrderLine } from '@/apps/korvel/offline/orders/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { heldLines } from './heldGoods';

export const goodsOf = ({ productId, variantId = '' }: Pick<OrderLine, 'productId' | 'variantId'>) =>
  `${productId}:${variantId}`;

const unitsOf = ({ baseQuantity, quantity }: OrderLine) => baseQuantity ?? quantity;

export interface HeldGoods extends Pick<OrderLine, 'catalogItemId' | 'productId' | 'variantId' | 'name'> {
  quantity: number;
}

/** How much of each of the goods is put aside in the branch. */
export async function heldIn(branch: BranchScope, except = ''): Promise<ReadonlyMap<string, HeldGoods>> {
  const where = 'holds_stock = 1 AND id <> ?';
  const holding = await orders.find(branch, { where, params: [except] });
  const held = new Map<string, HeldGoods>();
  for (const { line } of holding.flatMap(heldLines)) {
    const { catalogItemId, productId, variantId, name } = line;
    const quantity = roundQuantity((held.get(goodsOf(line))?.quantity ?? 0) + unitsOf(line));
    held.set(goodsOf(line), { catalogItemId, productId, variantId, name, quantity });
  }
  return held;
}

/** How much of each catalogue item nobody else can be offered. */
export const heldItems = async (branch: BranchScope): Promise<ReadonlyMap<string, number>> =>
  new Map(
    [...(await heldIn(branch)).values()].map(({ catalogItemId, quantity }) => [catalogItemId, quantity]),
  );

export interface HoldingQuotation {
  id: string;
  number: string;
  customerName?: string;
  quantity: number;
}

/** For whom some of the goods are put aside. */
export async function quotationsHolding(
  branch: BranchScope,
  goods: Pick<OrderLine, 'productId' | 'variantId'>,
): Promise<HoldingQuotation[]> {
  const holding = await orders.find(branch, { where: 'holds_stock = 1' });
  return holding.flatMap((order) => {
    const own = heldLines(order).filter(({ line }) => goodsOf(line) === goodsOf(goods));
    const { number, customerName } = readOrder(order).details;
    const quantity = roundQuantity(own.reduce((sum, { line }) => sum + unitsOf(line), 0));
    return own.length > 0 ? [{ id: order.id, number, customerName, quantity }] : [];
  });
}
