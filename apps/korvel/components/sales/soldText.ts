import { calledNumber } from '@/apps/korvel/offline/orders/orderNumbers';
import { countNames, nameWithPack } from '@/apps/korvel/offline/pos/alikeGoods';
import { pieceText } from '@/apps/korvel/offline/pos/measureWords';
import type { SoldGoods } from '@/apps/korvel/offline/pos/types';
import { joined } from '@/platform/values/filledText';
import { sayName } from '@/platform/values/sayOnPaper';
import { writeQuantity } from '@/platform/values/typedQuantity';

type Sold = Pick<SoldGoods, 'name' | 'qty'> & Partial<Pick<SoldGoods, 'unit' | 'baseUnitQuantity'>>;

export const soldName = (item: Sold): string => sayName(nameWithPack(item));

/** Tells what was sold from the others of its name: the longer sheet, the latte with oat milk, the haircut by Joy. */
export const whichText = ({
  roofing,
  modifiers = [],
  technicianAssignments = [],
}: Pick<SoldGoods, 'roofing' | 'modifiers' | 'technicianAssignments'>): string =>
  joined(
    roofing && pieceText(roofing),
    ...modifiers.map(({ name }) => name),
    technicianAssignments.map(({ employeeName }) => employeeName).join(', '),
  );

/** Says what a sale was about, as its line in a list does: "2 × Itlog, Kape". */
export const goodsText = (items: readonly Sold[]): string =>
  countNames(items)
    .map(({ name, quantity }) => (quantity === 1 ? '' : `${writeQuantity(quantity)} × `) + sayName(name))
    .join(', ');

/**
 * Answers the part of a number that tells it from its neighbours: "0060" of "TX-20261224-A1B2C3-0060", "2142"
 * of "ORD-002142-1226".
 */
export const shortNumber = (number: string): string =>
  calledNumber(number) ?? number.slice(number.lastIndexOf('-') + 1);
