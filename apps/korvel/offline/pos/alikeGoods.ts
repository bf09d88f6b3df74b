import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { isCharge } from '@/apps/korvel/offline/sales/transactionTotals';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { gather } from '@/platform/values/gather';
import { measureKindOf } from './measureKind';
import type { SoldGoods } from './types';

/** A line of a cart, a sale or an order. An order calls by their whole names what the others call `price` and `qty`. */
type Goods = Partial<Omit<SoldGoods, 'modifiers'>> & {
  modifiers?: ReadonlyArray<{ name: string }>;
  quantity?: number;
  unitPrice?: number;
  lineTotal?: number;
  /** How many of them have left the shop. */
  released?: number;
  customerPriceTier?: string;
  discount?: unknown;
  dealerSavings?: number;
};

/** What two lines share that are equal in all but how many there are. Undefined for one that says something of its own. */
export function likenessOf(goods: Goods): unknown {
  const { name, sku, unit, baseUnitQuantity = 1, price, unitPrice = price, customerPriceTier, note } = goods;
  const { modifiers = [], technicianAssignments = [], providerName } = goods;
  const isAlone =
    isCharge(goods) ||
    measureKindOf(goods) !== 'quantity' ||
    [goods.claimCode, goods.discount, goods.wholesaleSavings, goods.dealerSavings].some(Boolean);
  return isAlone
    ? undefined
    : [
        [name, sku, unit, baseUnitQuantity, unitPrice, customerPriceTier, note?.trim() || undefined],
        [modifiers.map((modifier) => modifier.name), technicianAssignments, providerName],
      ];
}

export function areAlike(one: Goods, other: Goods): boolean {
  const likeness = likenessOf(one);
  return one === other || (likeness !== undefined && sameRecord(likeness, likenessOf(other)));
}

const COUNTS = ['qty', 'quantity', 'released', 'lineTotal'] as const;

/** Lists goods as people count them: three cups of rice that were tapped one by one are one line, in the place of the first. */
export const countAlike = <G extends Goods>(goods: readonly G[]): G[] =>
  gather(goods, likenessOf, (first, more) => {
    const joined = { ...first };
    for (const count of COUNTS) {
      if (first[count] !== undefined) joined[count] = roundQuantity(first[count] + (more[count] ?? 0));
    }
    return joined;
  });

/** The same for a text that has room for names alone. */
export const countNames = (
  goods: ReadonlyArray<{ name: string; qty?: number; quantity?: number }>,
): Array<{ name: string; quantity: number }> =>
  countAlike(goods.map(({ name, qty = 1, quantity = qty }) => ({ name, quantity })));
