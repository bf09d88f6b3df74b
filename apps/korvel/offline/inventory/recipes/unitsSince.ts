import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { LotChange } from '@/apps/korvel/offline/inventory/records';
import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readStocked } from './stockedItems';

type InUnit = StockItem & { quantityDelta: number; unit?: string; lots?: LotChange[] };

/**
 * Moves of stock as it is counted by now. An order that waits for its day was written in the unit of then: 18 g of beans are no
 * 18 kg because somebody has begun to count them in kilos.
 */
export async function inUnitsOfNow<Move extends InUnit>(
  scope: BranchScope,
  moves: readonly Move[],
  together: Together,
): Promise<Array<Omit<Move, 'unit'>>> {
  const ids = [...new Set(moves.flatMap(({ unit, productId }) => (unit ? productId : [])))];
  const now = new Map((await products.getMany(scope, ids, together)).map(({ id, unit }) => [id, unit]));
  const isOther = ({ productId, unit }: Move) => {
    const today = now.get(productId);
    return Boolean(unit && today) && unit !== today;
  };
  const others = moves.filter(isOther);
  const stock = others.length > 0 ? await readStocked(scope, others, together) : undefined;
  return moves.map(({ unit, ...move }) => {
    if (!stock || !unit || !others.some(({ productId }) => productId === move.productId)) return move;
    const known = stock(move);
    const factor = unitsIn(unit, known.unit, known.facts) ?? 1;
    const inUnit = (quantity: number) => roundQuantity(quantity * factor);
    const lots = move.lots?.map((lot) => ({ ...lot, quantityDelta: inUnit(lot.quantityDelta) }));
    return { ...move, quantityDelta: inUnit(move.quantityDelta), ...(lots && { lots }) };
  });
}
