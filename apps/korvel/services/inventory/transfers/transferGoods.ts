import {
  findCodeOwners,
  getLocalProductsByIds,
  listLocalCategories,
} from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogItem, CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { findSameItem, type ItemIdentity } from '@/apps/korvel/offline/catalog/sameItem';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import type { StockLevel } from '@/apps/korvel/offline/inventory/records';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { lotsForMovement, lotsOfBatch, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type {
  InventoryTransferItem,
  TransferGoods,
  TransferLot,
} from '@/apps/korvel/offline/inventory/transfers/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { createCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { createProduct, updateProduct, updateVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { newUuid } from '@/platform/values/newUuid';

/** The batches that goods leave: the chosen one, else those that expire first. */
export function lotsToSend(level: StockLevel, quantity: number, batchId?: string): TransferLot[] {
  const { businessId, branchId, productId, variantId } = level;
  const item = { businessId, branchId, productId, variantId };
  const taken = batchId
    ? lotsOfBatch(level, batchId, quantity)
    : (lotsForMovement(level, { ...item, type: 'transfer_out', quantityDelta: -quantity }) ?? []);
  return taken.map(({ lotId, quantityDelta }) => {
    const { expiryDate, sellingPrice } = level.lots[lotId] ?? {};
    return { lotId, quantity: -quantityDelta, expiryDate, sellingPrice };
  });
}

/** As much of the batches as the quantity holds, the first to expire first. */
export function firstOf(lots: readonly TransferLot[], quantity: number): TransferLot[] {
  let left = quantity;
  return lots.flatMap((lot) => {
    const taken = roundQuantity(Math.min(lot.quantity, left));
    left = roundQuantity(left - taken);
    return taken > 0 ? [{ ...lot, quantity: taken }] : [];
  });
}

const sumOf = (lots: readonly TransferLot[]) => lots.reduce((sum, { quantity }) => sum + quantity, 0);

/**
 * The batches in which goods arrive. Where fewer came than were sent, nobody knows which are missing: those that expire
 * first are taken for there, so that they are looked for in time.
 */
export function lotsToReceive(line: InventoryTransferItem, quantity: number): TransferLot[] {
  const { id, expiryDate, lots = [], sentQuantity } = line;
  const rest = roundQuantity(sentQuantity - sumOf(lots));
  const dated = lots.map((lot) => (expiryDate ? { ...lot, expiryDate } : lot));
  if (expiryDate && rest > 0) dated.push({ lotId: id, quantity: rest, expiryDate });
  return firstOf(dated, quantity);
}

export const expiryOfLine = ({ expiryDate, lots = [] }: InventoryTransferItem): string | undefined =>
  expiryDate ?? lots.find((lot) => lot.expiryDate)?.expiryDate;

/** What the other branch has to know of the goods. */
export function goodsOf(item: TransferGoods): TransferGoods {
  const { name, unit, size, brand, description, categoryName, barcode, sku } = item;
  const { sellingPrice, wholesalePrice, wholesaleMinQuantity, wholesaleTiers, metersPerUnit } = item;
  const { costPrice, purchasePackName, purchasePackQuantity, purchasePackCost, purchaseUnitCost } = item;
  return {
    ...{ name, unit, size, brand, description, categoryName, barcode, sku },
    ...{ sellingPrice, wholesalePrice, wholesaleMinQuantity, wholesaleTiers, metersPerUnit },
    ...{ costPrice, purchasePackName, purchasePackQuantity, purchasePackCost, purchaseUnitCost },
  };
}

/** What the branch sells as these goods, and counts. */
export async function findStocked(
  branch: CatalogScope,
  goods: ItemIdentity,
  together?: Together,
): Promise<CatalogItem | undefined> {
  const found = await findSameItem(branch, goods, together);
  return found?.inventoryPolicy === 'direct' ? found : undefined;
}

const TRANSFERRED = 'Transferred Products';

async function categoryFor(branch: CatalogScope, name: string, createdBy: string, together: Together) {
  const known = await listLocalCategories(branch, together);
  const same = known.find((category) => searchForm(category.name) === searchForm(name));
  const { businessId, branchId } = branch;
  return same ?? createCategory({ businessId, branchId, name, createdBy, source: 'system' }, together);
}

/** A code that something else of the branch has stays with that. */
async function freeCode(branch: CatalogScope, kind: 'sku' | 'barcode', code = '', together: Together) {
  const owners = code ? await findCodeOwners(branch, kind, [code], together) : new Map();
  return code && owners.size === 0 ? code : undefined;
}

/** The goods of a line in the branch that receives them; they are made there when it has never sold them. */
export async function ensureReceivingItem(
  branch: CatalogScope,
  line: InventoryTransferItem,
  createdBy: string,
  together: Together,
): Promise<StockItem & { sellingPrice: number }> {
  const { targetProductId, targetVariantId } = line;
  const named = await getLocalProductsByIds(branch, [targetProductId], together);
  const known =
    named.find(({ variantId, status }) => variantId === targetVariantId && status === 'active') ??
    (await findStocked(branch, line, together));
  if (known) return known;
  const { categoryName: _, ...goods } = goodsOf(line);
  const category = await categoryFor(branch, line.categoryName || TRANSFERRED, createdBy, together);
  const product = await createProduct(
    {
      ...goods,
      businessId: branch.businessId,
      branchId: branch.branchId,
      categoryId: category.id,
      sku: await freeCode(branch, 'sku', line.sku, together),
      barcode: await freeCode(branch, 'barcode', line.barcode, together),
      createdBy,
      source: 'system',
    },
    // Two devices that receive the same goods make the same product; one that was archived here stays so.
    { receivingProductId: named.length > 0 ? newUuid() : targetProductId },
    together,
  );
  return { productId: product.id, sellingPrice: product.sellingPrice };
}

export function writePrice(
  { businessId }: CatalogScope,
  { productId, variantId }: StockItem,
  sellingPrice: number,
  updatedBy: string,
  together: Together,
) {
  const patch = { sellingPrice, updatedBy, source: 'manual' };
  return variantId
    ? updateVariant({ businessId }, variantId, patch, together)
    : updateProduct({ businessId }, productId, patch, together);
}
