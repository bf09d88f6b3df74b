import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct, CatalogVariant, PricedGoods } from '@/apps/korvel/offline/catalog/types';
import { isCounted } from '@/apps/korvel/offline/inventory/countedGoods';
import { readStocked } from '@/apps/korvel/offline/inventory/recipes/stockedItems';
import { stockAlerts } from '@/apps/korvel/offline/inventory/stockAlertRecords';
import { isStockKnown, roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { type StockItem, stockedLots, stockLevels } from '@/apps/korvel/offline/inventory/stockLedger';
import type { LotChange, MovementInput, StockLevel } from '@/apps/korvel/offline/inventory/types';
import { unitFactsOf, unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import {
  type ProductPatch,
  updateVariant,
  type VariantPatch,
} from '@/apps/korvel/services/catalog/goodsWrites';
import type { ProductEditorValue } from '@/apps/korvel/services/catalog/productEditorValue';
import { UserActionError, WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { roundMoney } from '@/platform/values/money';

const lotsIn = (level: StockLevel, factor: number): LotChange[] =>
  stockedLots(level).map(([lotId, { quantity, sellingPrice, expiryDate, source, sourceId, receivedAt }]) => ({
    lotId,
    quantityDelta: roundQuantity(quantity * factor),
    details: {
      expiryDate,
      source,
      sourceId,
      receivedAt,
      sellingPrice: sellingPrice && roundMoney(sellingPrice / factor),
    },
  }));

type Change = Pick<MovementInput, 'unit' | 'unitBefore' | 'unitFactor'>;

/**
 * All out in the old unit, and in again in the new one, worth what it was. With a `change` nobody has looked at the shelf: what another
 * till sold before, and tells of later, the cloud takes off in the new unit. Without one, both are counts.
 */
function recounted(level: StockLevel, target: number, factor: number, change?: Change): MovementInput[] {
  const { businessId, branchId, productId, variantId, quantity, cost, lots, peak } = level;
  const unitCost = cost && factor > 0 ? roundQuantity(cost.unit / factor) : undefined;
  // Only what comes in has a price: where nothing is left, one comes and goes, or a gram would cost what a kilo did.
  const comesIn = unitCost === undefined || target > 0 ? target : 1;
  const all = Object.entries(lots).flatMap(([lotId, lot]) =>
    lot.quantity === 0 ? [] : { lotId, quantityDelta: -lot.quantity },
  );
  const steps: Array<Pick<MovementInput, 'quantityDelta'> & Partial<MovementInput>> = [
    { counted: 0, quantityDelta: -quantity, lots: all },
    {
      counted: comesIn,
      quantityDelta: comesIn,
      unitCost,
      lots: lotsIn(level, factor),
      // Alerts in percent count from there.
      peak: roundQuantity(peak * factor),
      // The change is noted also where nothing is left: what was sold before may come back.
      ...change,
    },
    { counted: target, quantityDelta: roundQuantity(target - comesIn) },
  ];
  const made = steps
    .filter((step) => step.quantityDelta !== 0 || step.unitFactor)
    .map((step) => (change ? { unitFactor: 1, ...step } : step));
  const last = Date.now() - made.length;
  return made.map((step, index) => ({
    businessId,
    branchId,
    productId,
    variantId,
    type: 'stock_count',
    reason: 'Counted in another unit',
    ...step,
    countedAt: new Date(last + index).toISOString(),
  }));
}

/**
 * Converts packs and costs of goods to the new unit. Fields that were typed anew just now are in it already.
 */
function inNewUnit(goods: PricedGoods, patch: VariantPatch, factor: number): VariantPatch {
  const { purchasePackQuantity: pack, wholesaleTiers: tiers = [], costPrice, purchaseUnitCost } = goods;
  const isSized = tiers.some(({ baseUnitQuantity }) => baseUnitQuantity);
  return {
    ...(costPrice && patch.costPrice === undefined ? { costPrice: roundQuantity(costPrice / factor) } : {}),
    ...(purchaseUnitCost && patch.purchaseUnitCost === undefined
      ? { purchaseUnitCost: roundQuantity(purchaseUnitCost / factor) }
      : {}),
    ...(pack && patch.purchasePackQuantity === undefined
      ? { purchasePackQuantity: roundQuantity(pack * factor) }
      : {}),
    ...(isSized && patch.wholesaleTiers === undefined
      ? {
          wholesaleTiers: tiers.map((tier) => ({
            ...tier,
            baseUnitQuantity: tier.baseUnitQuantity && roundQuantity(tier.baseUnitQuantity * factor),
          })),
        }
      : {}),
  };
}

/** "Low from 2 kg on" is low from 2,000 g on. */
async function convertAlerts(
  levels: ReadonlyArray<StockLevel & { factor: number }>,
  together: Together,
): Promise<void> {
  const [first] = levels;
  if (!first) return;
  const idOf = ({ productId, variantId }: StockLevel) => variantId || productId;
  const factors = new Map(levels.map((level) => [idOf(level), level.factor]));
  const alerts = (await stockAlerts.getMany(first, [...factors.keys()], together)).filter(
    ({ mode }) => mode === 'fixed_quantity',
  );
  await stockAlerts.save(
    alerts.map((alert) => ({ ...alert, value: roundQuantity(alert.value * (factors.get(alert.id) ?? 1)) })),
    together,
  );
}

export interface InNewUnit {
  movements: MovementInput[];
  /** The product's changes, with what else it says in its unit. */
  patch: ProductPatch;
}

/**
 * Works out the stock of a product, and of its sizes, when it is counted in another unit from now on.
 * `counted` is what somebody says there is, for where nothing says how many of the one the other is: of these
 * items, or of whatever there is.
 */
export async function stockInNewUnit(
  product: CatalogProduct,
  patch: ProductPatch,
  counted: number | undefined,
  together: Together,
  countedIds?: ReadonlySet<string>,
): Promise<InNewUnit> {
  const { unit: from } = product;
  const { unit: to = from } = patch;
  // Servings of a dish are servings, whatever they are called.
  if (to === from || product.inventoryPolicy === 'recipe') return { movements: [], patch };
  // Nobody counts how many there are of a service. Where it becomes goods again, those are counted.
  if (!isCounted({ ...product, ...patch })) return { movements: [], patch };
  const found = await stockLevels.find(product, { where: 'product = ?', params: [product.id] }, together);
  // Stock that nobody has counted is counted in the new unit first.
  const levels = found.filter(isStockKnown);
  const itself = { productId: product.id };
  const sizes = await variants.find(product, { where: 'product_id = ?', params: [product.id] }, together);
  const itemOf = ({ id }: CatalogVariant) => ({ ...itself, variantId: id });
  const stock = await readStocked(product, [itself, ...levels, ...sizes.map(itemOf)], together);
  // A pack that was typed just now is one of the new unit.
  const pack = patch.purchasePackQuantity
    ? unitFactsOf({ ...product, ...patch, wholesaleTiers: [], unit: to }, [], [])
    : [];
  const factorOf = (item: StockItem) =>
    unitsIn(from, to, stock(item).facts) ?? unitsIn(from, to, pack) ?? undefined;
  const converted: Array<StockLevel & { factor: number }> = [];
  let factorByCount: number | undefined;
  const movements = levels.flatMap((level) => {
    const factor = factorOf(level);
    if (factor === 1) return [];
    if (factor !== undefined) {
      converted.push({ ...level, factor });
      const change = { unit: to, unitBefore: from, unitFactor: factor };
      return recounted(level, roundQuantity(level.quantity * factor), factor, change);
    }
    if (level.quantity === 0) return [];
    if (levels.filter(({ quantity }) => quantity !== 0).length > 1) {
      throw new UserActionError(
        'Nothing says how many of the new unit its stock is. Set the stock of each size to 0, change the unit, then count them.',
      );
    }
    const isTold = !countedIds || countedIds.has(level.variantId || level.productId);
    if (counted === undefined || !isTold) {
      throw new WrongFields<ProductEditorValue>({
        countedStock: fillText('Count the stock: nothing says how many {to} one {from} is.', { from, to }),
      });
    }
    factorByCount = Math.max(0, counted / level.quantity);
    return recounted(level, counted, factorByCount);
  });
  await convertAlerts(converted, together);
  const factor = factorOf(itself) ?? factorByCount;
  for (const size of sizes) {
    const ofSize = factorOf(itemOf(size)) ?? factor;
    const own = ofSize && ofSize !== 1 ? inNewUnit(size, {}, ofSize) : {};
    if (Object.keys(own).length > 0) await updateVariant(product, size.id, own, together);
  }
  return {
    movements,
    patch: factor && factor !== 1 ? { ...patch, ...inNewUnit(product, patch, factor) } : patch,
  };
}
