import { inUnitsOfNow } from '@/apps/korvel/offline/inventory/recipes/unitsSince';
import { isDirect, takenBy } from '@/apps/korvel/offline/inventory/recipes/uses';
import { roundPieces, roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import {
  inventoryKey,
  levelsOf,
  lotsWith,
  recordStock,
  shareGoods,
  stockMovements,
} from '@/apps/korvel/offline/inventory/stockLedger';
import type { LotChange, MovementInput, StockLevel } from '@/apps/korvel/offline/inventory/types';
import type { SaleTransaction, TransactionItem, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

const metersOf = ({ roofing, qty }: TransactionItem) =>
  roofing ? Math.round(qty * roofing.lengthMeters * 1e6) / 1e6 : 0;

function requireQuantity({ name }: TransactionItem, quantity: number): number {
  if (Number.isFinite(quantity) && quantity > 0) return quantity;
  throw new Error(`Invalid stock quantity for ${name}.`);
}

const baseQuantityOf = (item: TransactionItem): number =>
  requireQuantity(item, Number(item.baseQuantity ?? item.qty));

/**
 * The cause under which a line leaves the stock. A kitchen takes its goods dish by dish, before anybody pays:
 * there each line of a bill is a cause of its own.
 */
function causeOf({ id, operationalOrderId }: SaleTransaction, item: TransactionItem): string {
  const ordered = operationalOrderId && (item.orderLineId ?? item.cartLineId);
  return ordered ? ordered.replaceAll(':', '-') : id;
}

function partsOf(sale: SaleTransaction): SaleTransaction[] {
  const parts = new Map<string, TransactionItem[]>();
  for (const item of sale.items) {
    const cause = causeOf(sale, item);
    parts.set(cause, [...(parts.get(cause) ?? []), item]);
  }
  return [...parts].map(([id, items]) => ({ ...sale, id, items }));
}

/**
 * Lists what a completed sale takes out of stock: one movement for each product or variant, however many
 * lines sold it, and one for each ingredient of its dishes and services, as they were made when they were
 * sold.
 */
export function transactionInventoryPlan(sale: SaleTransaction): MovementInput[] {
  if (sale.status !== 'completed') return [];
  const movements = new Map<string, MovementInput>();
  for (const item of sale.items) {
    const type = isDirect(item) ? 'sale' : 'ingredient_consumption';
    for (const { productId, variantId, quantity, unit } of takenBy(item)) {
      if (type === 'sale') requireQuantity(item, quantity);
      const key = `${type}:${inventoryKey({ productId, variantId })}`;
      const known = movements.get(key);
      movements.set(key, {
        businessId: sale.businessId,
        branchId: sale.branchId,
        productId,
        variantId,
        unit,
        type,
        quantityDelta: roundQuantity((known?.quantityDelta ?? 0) - quantity),
        ...(type === 'sale' && { meterDelta: (known?.meterDelta ?? 0) - metersOf(item) }),
        reason: `POS sale ${sale.transactionNumber}`,
        createdBy: sale.userId,
        createdAt: sale.createdAt,
        sourceId: sale.id,
      });
    }
  }
  return [...movements.values()].filter(({ quantityDelta }) => quantityDelta < 0);
}

/** Takes the goods of a sale out of stock, out of the batches that the cashier chose. */
export async function takeSaleFromStock(sale: SaleTransaction, together: Together): Promise<void> {
  for (const part of partsOf(sale)) await takePart(part, together);
}

/**
 * Out of the batches that were chosen. What one of them lacks is in the customer's bag all the same: it leaves like what nobody
 * chose a batch for.
 */
function lotsSold(level: StockLevel, sold: MovementInput, chosen: readonly TransactionItem[]): LotChange[] {
  const lines = chosen.map((item) => ({ batchId: item.batchId, quantity: baseQuantityOf(item) }));
  const quantity = lines.reduce((rest, line) => rest - line.quantity, -sold.quantityDelta);
  return lotsWith(shareGoods(level, [...lines, { quantity }]).flat());
}

async function takePart(sale: SaleTransaction, together: Together): Promise<void> {
  const plan = transactionInventoryPlan(sale);
  const chosen = sale.items.filter((item) => item.batchId && isDirect(item));
  const levels = chosen.length > 0 ? await levelsOf(sale, plan, together) : [];
  const movements = plan.map((movement, index): MovementInput => {
    const level = levels[index];
    const ofItem = chosen.filter(
      (item) => movement.type === 'sale' && inventoryKey(item) === inventoryKey(movement),
    );
    return level && ofItem.length > 0 ? { ...movement, lots: lotsSold(level, movement, ofItem) } : movement;
  });
  await recordStock(movements, together);
}

/**
 * Puts back what a voided sale had taken, into the batches that it came from. Another device's movements are not here:
 * for its sales the goods follow from the receipt, and the cloud finds their batches.
 */
export async function returnVoidedStock(sale: SaleTransaction, together: Together): Promise<void> {
  for (const part of partsOf(sale)) await returnPart(part, together);
}

async function returnPart(sale: SaleTransaction, together: Together): Promise<void> {
  const taken = await stockMovements.find(
    sale,
    {
      where: "type IN ('sale', 'ingredient_consumption') AND cause >= ? AND cause < ?",
      params: [`${sale.id}:`, `${sale.id};`],
    },
    together,
  );
  const left: readonly MovementInput[] =
    taken.length > 0 ? taken : transactionInventoryPlan({ ...sale, status: 'completed' });
  const units = new Map(
    sale.items.flatMap(takenBy).map(({ unit, ...item }) => [inventoryKey(item), unit] as const),
  );
  const inUnits = left.map((movement) => ({ ...movement, unit: units.get(inventoryKey(movement)) }));
  await recordStock(
    (await inUnitsOfNow(sale, inUnits, together)).map(
      ({ type, productId, variantId, unit, quantityDelta, meterDelta, lots }) => ({
        businessId: sale.businessId,
        branchId: sale.branchId,
        productId,
        variantId,
        // Another till may have gone over to another unit, of which nobody has told this one.
        unit,
        type: type === 'ingredient_consumption' ? 'ingredient_reversal' : 'void_reversal',
        quantityDelta: -quantityDelta,
        meterDelta: meterDelta && -meterDelta,
        lots: lots?.map((lot) => ({ lotId: lot.lotId, quantityDelta: -lot.quantityDelta })),
        reason: `Voided sale ${sale.transactionNumber}`,
        createdBy: sale.voidedBy,
        sourceId: sale.id,
      }),
    ),
    together,
  );
}

/**
 * The batches that goods of a sale come back to: those that they came from, what expires first before the rest. Without them a
 * strip that is good until tomorrow would lie on the shelf as one without a date. Where another till has sold it, the cloud knows.
 */
async function batchesOfReturn(
  sale: SaleTransaction,
  item: TransactionItem,
  quantity: number,
  planned: readonly MovementInput[],
  together: Together,
): Promise<LotChange[] | undefined> {
  const cause = causeOf(sale, item);
  const moved = await stockMovements.find(
    sale,
    {
      where: "type IN ('sale', 'customer_return') AND cause >= ? AND cause < ?",
      params: [`${cause}:`, `${cause};`],
    },
    together,
  );
  const isOfItem = (movement: MovementInput) => inventoryKey(movement) === inventoryKey(item);
  const isOfCause = ({ sourceId }: MovementInput) => sourceId?.startsWith(`${cause}:`);
  const ofItem = [...moved, ...planned.filter(isOfCause)].filter(isOfItem);
  const sold = ofItem.find(({ type }) => type === 'sale');
  let left = quantity;
  const lots = sold?.lots?.flatMap(({ lotId }): LotChange[] => {
    const out = ofItem.flatMap(({ lots = [] }) => lots.filter((lot) => lot.lotId === lotId));
    const away = -out.reduce((sum, { quantityDelta }) => sum + quantityDelta, 0);
    const quantityDelta = roundQuantity(Math.min(left, Math.max(0, away)));
    left = roundQuantity(left - quantityDelta);
    return quantityDelta > 0 ? [{ lotId, quantityDelta }] : [];
  });
  return lots?.length ? lots : undefined;
}

/** Puts back the goods of a refund that can be sold again. Services, dishes and fees never left the stock. */
export async function returnRefundedStock(
  refund: TransactionRefund,
  sale: SaleTransaction,
  together: Together,
): Promise<void> {
  const movements: MovementInput[] = [];
  for (const line of refund.lineAllocations) {
    const item = sale.items.find(({ id }) => id === line.transactionItemId);
    if (!line.restock || !item || !isDirect(item)) continue;
    const share = item.qty > 0 ? line.quantity / item.qty : 0;
    const round = (item.baseUnitQuantity ?? 1) > 1 ? roundPieces : roundQuantity;
    const quantityDelta = round(baseQuantityOf(item) * share);
    movements.push({
      businessId: sale.businessId,
      branchId: sale.branchId,
      productId: item.productId,
      variantId: item.variantId || undefined,
      type: 'customer_return',
      quantityDelta,
      lots: await batchesOfReturn(sale, item, quantityDelta, movements, together),
      unit: item.baseUnit,
      meterDelta: metersOf(item) * share,
      reason: `Return of ${sale.receiptNumber}`,
      createdBy: refund.createdBy,
      // The cloud counts by the sale what came back of it at other tills.
      sourceId: `${causeOf(sale, item)}:${refund.id}:${line.transactionItemId}`,
    });
  }
  await recordStock(await inUnitsOfNow(sale, movements, together), together);
}
