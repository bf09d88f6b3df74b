import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { stockCosts } from '@/apps/korvel/offline/inventory/stockCosts';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { TransactionItem } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { usesOfServices } from './serviceConsumables';

type SoldLine = Omit<TransactionItem, 'id' | 'lineTotal'>;

const idOf = ({ productId, variantId }: StockItem) => variantId || productId;

/** How many of what the cost on the price list is for are in one base unit: pieces that are cut are priced by the metre. */
function pricedUnitsOf({ roofing, qty, baseQuantity = qty }: SoldLine): number {
  return roofing?.pricedPerMeter && baseQuantity > 0 ? (qty * roofing.lengthMeters) / baseQuantity : 1;
}

/** What the price list says. A colour costs what its product does, but not a size that sells at another price. */
async function listedCosts(
  scope: CatalogScope,
  items: readonly StockItem[],
  together: Together,
): Promise<ReadonlyMap<string, number | undefined>> {
  const sizes = items.flatMap(({ variantId }) => variantId || []);
  const ofProducts = await products.getMany(
    scope,
    items.map(({ productId }) => productId),
    together,
  );
  const costs = new Map(ofProducts.map(({ id, costPrice }) => [id, costPrice]));
  const prices = new Map(ofProducts.map(({ id, sellingPrice }) => [id, sellingPrice]));
  for (const size of sizes.length > 0 ? await variants.getMany(scope, sizes, together) : []) {
    const { id, productId, sellingPrice, costPrice } = size;
    const isPricedAlike = prices.get(productId) === sellingPrice;
    costs.set(id, costPrice ?? (isPricedAlike ? costs.get(productId) : undefined));
  }
  return costs;
}

/**
 * The lines with what their goods cost now, since tomorrow that is another number: the average in stock, else what the
 * price list says. What nobody has said stays open.
 */
export async function withCosts<Line extends SoldLine>(
  scope: CatalogScope,
  lines: readonly Line[],
  together: Together,
): Promise<Line[]> {
  const hasServices = lines.some(({ inventoryPolicy }) => inventoryPolicy === 'none');
  const usesOf = hasServices ? await usesOfServices(scope, together) : undefined;
  const items = [...lines, ...lines.flatMap(({ productId }) => usesOf?.get(productId) ?? [])];
  const inStock = new Map(
    (await stockCosts.getMany(scope, items.map(idOf), together)).map((cost) => [
      cost.id,
      cost.averageUnitCost,
    ]),
  );
  const listed = await listedCosts(
    scope,
    items.filter((item) => !inStock.has(idOf(item))),
    together,
  );
  const costOf = (item: StockItem, pricedUnits = 1): { unitCost?: number } => {
    const unitCost = inStock.get(idOf(item)) ?? (listed.get(idOf(item)) || Number.NaN) * pricedUnits;
    return Number.isFinite(unitCost) ? { unitCost: roundQuantity(unitCost) } : {};
  };
  return lines.map((line) => {
    const uses = line.inventoryPolicy === 'none' ? usesOf?.get(line.productId) : undefined;
    return {
      ...line,
      ...costOf(line, pricedUnitsOf(line)),
      ...(uses?.length && { uses: uses.map((use) => ({ ...use, ...costOf(use) })) }),
    };
  });
}
