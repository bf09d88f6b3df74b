import { isExpired } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import {
  inOrderOfSale,
  inventoryKey,
  levelsOf,
  shareGoods,
} from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { stockQuantityOf } from './linePricing';

export interface ExpiredLine {
  line: CartLine;
  expiryDate: string;
  /** How much of the line has expired, as the stock counts it. */
  quantity: number;
  isWhole: boolean;
  /** What the line would be without it: of a box, nothing is left. */
  good: number;
  /** The customer could have another batch that is good. */
  hasOther: boolean;
}

/** The lines that hand out expired goods: of a batch that was chosen, or since there are not enough others. */
export async function expiredInCart(scope: BranchScope, cart: readonly CartLine[]): Promise<ExpiredLine[]> {
  // What the kitchen has left the stock before.
  const lines = cart.filter(({ isSent }) => !isSent);
  const levels = await levelsOf(scope, lines);
  return [...new Map(levels.map((level) => [inventoryKey(level), level]))].flatMap(([key, level]) => {
    const ofItem = lines.filter((line) => inventoryKey(line) === key);
    const wanted = ofItem.map((line) => ({ batchId: line.batchId, quantity: stockQuantityOf(line) }));
    const isGood = !isExpired(inOrderOfSale(level)[0]?.expiryDate);
    return shareGoods(level, wanted).flatMap((goods, index): ExpiredLine[] => {
      const line = ofItem[index];
      const over = goods.filter(({ expiryDate }) => isExpired(expiryDate));
      const [first] = over;
      if (!line || !first) return [];
      const quantity = roundQuantity(over.reduce((sum, part) => sum + part.quantity, 0));
      const good = line.qty - quantity / stockQuantityOf(line, 1);
      return [
        {
          line,
          expiryDate: first.expiryDate ?? '',
          quantity,
          isWhole: quantity >= stockQuantityOf(line),
          good: line.sellByKg ? good : Math.floor(good + 1e-6),
          hasOther: isGood && line.batchId === first.lotId,
        },
      ];
    });
  });
}
