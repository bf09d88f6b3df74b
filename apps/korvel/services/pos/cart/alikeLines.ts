import { type Alike, gatherAlike, likenessOf } from '@/apps/korvel/offline/pos/alikeGoods';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine, CheckoutCharge } from '@/apps/korvel/offline/pos/types';

export type AlikeLines = Alike<CartLine>;

/** What a cart can change of a line makes it differ, too. One with a fee or a discount of its own is like no other. */
function cartLikenessOf(line: CartLine, charges: readonly CheckoutCharge[]): unknown {
  const likeness = likenessOf(line);
  if (!likeness || charges.some((each) => each.catalogItemId === posCartLineKey(line))) return undefined;
  const { catalogItemId, batchId, agreedPrice, hardwarePriceLevel, providerId, isSent } = line;
  return [likeness, catalogItemId, batchId, agreedPrice, hardwarePriceLevel, providerId, isSent];
}

/** Leads from the key of each line that is shown one by one to the line that they were together with. */
export type LinesApart = ReadonlyMap<string, string>;

export const takenApart = (lines: AlikeLines): LinesApart =>
  new Map(lines.map((line) => [posCartLineKey(line), posCartLineKey(lines[0])]));

/** Those that were taken apart stand below each other, whatever was ordered between them. */
export const alikeLines = (
  lines: readonly CartLine[],
  charges: readonly CheckoutCharge[] = [],
  apart: LinesApart = new Map(),
): AlikeLines[] =>
  gatherAlike(lines, (line) => apart.get(posCartLineKey(line)) ?? cartLikenessOf(line, charges)).flatMap(
    (alike) => (apart.has(posCartLineKey(alike[0])) ? alike.map((line): AlikeLines => [line]) : [alike]),
  );

/** Says which lines change, and to which quantity, so that there are so many. The first goes last: what is pressed stays in its place. */
export function shareQuantity(lines: AlikeLines, quantity: number): Array<[key: string, quantity: number]> {
  const [first, ...others] = lines;
  let left = lines.reduce((sum, { qty }) => sum + qty, 0) - quantity;
  if (left <= 0) return [[posCartLineKey(first), first.qty - left]];
  return [...others.reverse(), first].flatMap((line) => {
    const less = Math.min(line.qty, left);
    left -= less;
    return less > 0 ? [[posCartLineKey(line), line.qty - less] as [string, number]] : [];
  });
}
