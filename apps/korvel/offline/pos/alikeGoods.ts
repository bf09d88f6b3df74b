import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { isCharge } from '@/apps/korvel/offline/sales/transactionTotals';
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

/** Lines that are shown as one, in the place of the first. */
export type Alike<G> = readonly [G, ...G[]];

export const gatherAlike = <G extends Goods>(
  goods: readonly G[],
  alike: (goods: G) => unknown = likenessOf,
): Array<Alike<G>> =>
  gather<Alike<G>>(
    goods.map((each) => [each]),
    ([each]) => alike(each),
    (first, more) => [...first, ...more],
  );

const COUNTS = ['qty', 'quantity', 'released', 'lineTotal'] as const;

/** The line that stands for them all. */
export function asOne<G extends Goods>([first, ...others]: Alike<G>): G {
  const joined = { ...first };
  for (const more of others) {
    for (const count of COUNTS) {
      const sum = joined[count];
      if (sum !== undefined) joined[count] = roundQuantity(sum + (more[count] ?? 0));
    }
  }
  return joined;
}

/** Lists goods as people count them: three cups of rice that were tapped one by one are one line. */
export const countAlike = <G extends Goods>(goods: readonly G[]): G[] => gatherAlike(goods).map(asOne);

type Named = Pick<SoldGoods, 'name'> & Partial<Pick<SoldGoods, 'unit' | 'baseUnitQuantity'>>;

/** A strip is not to be taken for one of its tablets: "Paracetamol (strip)". */
export const nameWithPack = ({ name, unit, baseUnitQuantity = 1 }: Named): string =>
  baseUnitQuantity > 1 && unit ? `${name} (${unit})` : name;

/** The same for a text that has room for names alone. */
export const countNames = (
  goods: ReadonlyArray<Named & { qty?: number; quantity?: number }>,
): Array<{ name: string; quantity: number }> =>
  countAlike(goods.map(({ qty = 1, quantity = qty, ...item }) => ({ name: nameWithPack(item), quantity })));
