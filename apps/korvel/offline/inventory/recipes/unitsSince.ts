import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { conversionBy } from '@/apps/korvel/offline/inventory/pricesInUnit';
import type { StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import { unitsIn } from '@/apps/korvel/offline/inventory/units';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readStocked } from './stockedItems';

type InUnit = StockItem & Pick<MovementInput, 'quantityDelta' | 'lots' | 'unitCost' | 'unit'>;

/**
 * Converts movements to the units in which their goods are counted now. An order that waits for its day was
 * written in the unit of then: 18 g of beans are no 18 kg because somebody has begun to count them in kilos.
 * What nothing converts stays as it is, or fails with `refusal`.
 */
export async function inUnitsOfNow<Move extends InUnit>(
  scope: BranchScope,
  moves: readonly Move[],
  together: Together,
  refusal?: (from: string, to: string) => Error,
): Promise<Move[]> {
  const ids = [...new Set(moves.flatMap(({ unit, productId }) => (unit ? productId : [])))];
  const now = new Map((await products.getMany(scope, ids, together)).map(({ id, unit }) => [id, unit]));
  const isOther = ({ productId, unit }: Move) => {
    const today = now.get(productId);
    return Boolean(unit && today) && unit !== today;
  };
  const others = moves.filter(isOther);
  const stock = others.length > 0 ? await readStocked(scope, others, together) : undefined;
  return moves.map((move) => {
    const { unit } = move;
    if (!stock || !unit || !others.some(({ productId }) => productId === move.productId)) return move;
    const known = stock(move);
    const factor = unitsIn(unit, known.unit, known.facts);
    if (factor === undefined && refusal) throw refusal(unit, known.unit);
    const { quantity: inUnit, price } = conversionBy(factor ?? 1);
    const lots = move.lots?.map((lot) => ({ ...lot, quantityDelta: inUnit(lot.quantityDelta) }));
    return {
      ...move,
      unit: known.unit,
      quantityDelta: inUnit(move.quantityDelta),
      ...(lots && { lots }),
      ...(move.unitCost !== undefined && { unitCost: price(move.unitCost) }),
    };
  });
}
