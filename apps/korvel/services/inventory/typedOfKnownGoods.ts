import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { productService, variantService } from '@/apps/korvel/services/catalog/productService';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { moveByHand } from './stockCommands';

/** The texts of a form for new goods. */
export interface TypedGoods {
  sellingPrice: string;
  costPrice: string;
  openingStock: string;
}

export interface NewOfKnownGoods {
  sellingPrice?: number;
  costPrice?: number;
  /** Whoever types new goods has them in hand: they come to those that are there. */
  arrived?: number;
}

/** Answers what somebody has typed of goods that the shop has, and that is news to it. */
export function newOfKnownGoods(
  { sellingPrice, costPrice }: InventoryRow,
  typed: TypedGoods,
): NewOfKnownGoods | undefined {
  const read = (text: string, known?: number) => {
    const value = readOptionalNumber(text);
    return value !== undefined && value > 0 && value !== known ? value : undefined;
  };
  const news = {
    sellingPrice: read(typed.sellingPrice, sellingPrice),
    costPrice: read(typed.costPrice, costPrice),
    arrived: read(typed.openingStock),
  };
  return Object.values(news).some((value) => value !== undefined) ? news : undefined;
}

export const takeNewOfKnownGoods = (
  { businessId, branchId, productId, variantId }: InventoryRow,
  { arrived, ...prices }: NewOfKnownGoods,
): Promise<unknown> =>
  writeTogether(async (together) => {
    const scope = { businessId, branchId };
    const patch = Object.fromEntries(Object.entries(prices).filter(([, value]) => value !== undefined));
    if (Object.keys(patch).length > 0) {
      if (variantId) await variantService.update(scope, variantId, patch, together);
      else await productService.update(scope, productId, patch, together);
    }
    if (arrived === undefined) return;
    const movement = { ...scope, productId, variantId, type: 'purchase', quantityDelta: arrived } as const;
    await moveByHand(async () => [{ ...movement, reason: 'Stock received' }], together);
  });
