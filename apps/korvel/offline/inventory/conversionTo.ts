import type { PricedGoods } from '@/apps/korvel/offline/catalog/types';
import { lengthOfOne } from '@/apps/korvel/offline/pos/roofingLine';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type Conversion, conversionBy } from './pricesInUnit';
import { readStocked } from './recipes/stockedItems';
import { type StockItem, stockedLots } from './stockLedger';
import type { LotChange, StockLevel } from './types';
import { type Measured, unitFactsOf, unitsIn } from './units';

/**
 * Goods as another branch, a file or an order has them. Goods of the business come with their ids: what is
 * known of their units counts, too.
 */
export type Written = Partial<Measured & StockItem & Pick<PricedGoods, 'tracksMeters'>>;

/** Of what is sold by length, the prices are those of a meter, whether a branch counts sheets, rolls or meters. */
const pricedIn = (unit: string, length: number | undefined) => (length === undefined ? unit : 'm');

/** How the stock of goods that are written elsewhere is counted in the branch, and what their prices are there. */
export async function conversionsTo(
  scope: BranchScope,
  item: StockItem,
  written: Written,
  together?: Together,
): Promise<{ ofStock: Conversion | undefined; ofPrices: Conversion | undefined }> {
  const { productId, variantId, unit: from = '' } = written;
  const source = productId ? { productId, variantId } : undefined;
  const stocked = await readStocked(scope, source ? [item, source] : [item], together);
  const { unit, facts, length } = stocked(item);
  const known = [
    ...facts,
    ...(source ? stocked(source).facts : []),
    ...unitFactsOf({ ...written, unit: from }, [], []),
  ];
  const between = (one: string, other: string) => {
    const factor = from.trim() && unit ? unitsIn(one, other, known) : 1;
    return factor === undefined ? undefined : conversionBy(factor);
  };
  return {
    ofStock: between(from, unit),
    ofPrices: between(pricedIn(from, lengthOfOne(written)), pricedIn(unit, length)),
  };
}

/**
 * Converts from the unit in which goods are written (in another branch, a file, an order of last week) to the
 * one in which the branch counts the item now. Undefined where nothing says how many of the one the other is:
 * then somebody has to say it, or the number stays out.
 */
export async function conversionTo(
  scope: BranchScope,
  item: StockItem,
  written: Written,
  together?: Together,
): Promise<Conversion | undefined> {
  return (await conversionsTo(scope, item, written, together)).ofStock;
}

/** Converts the prices that goods have elsewhere to those that they have in the branch. */
export async function priceConversionTo(
  scope: BranchScope,
  item: StockItem,
  written: Written,
  together?: Together,
): Promise<Conversion | undefined> {
  return (await conversionsTo(scope, item, written, together)).ofPrices;
}

/** What lies on the shelf, in the new unit: how many, what one of them has cost, and its batches. */
export const stockIn = (level: StockLevel, { quantity, price }: Conversion) => ({
  quantity: quantity(level.quantity),
  unitCost: level.cost && price(level.cost.unit),
  peak: quantity(level.peak),
  lots: stockedLots(level).map(
    ([lotId, { quantity: left, sellingPrice, expiryDate, source, sourceId, receivedAt }]): LotChange => ({
      lotId,
      quantityDelta: quantity(left),
      details: {
        expiryDate,
        source,
        sourceId,
        receivedAt,
        sellingPrice: sellingPrice && price(sellingPrice),
      },
    }),
  ),
});
