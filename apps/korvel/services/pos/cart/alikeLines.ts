import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { measureKindOf } from '@/apps/korvel/offline/pos/measureKind';
import type { CartLine, CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import { gather } from '@/platform/values/gather';

/** Lines that are equal in all but how many there are. Where they are shown as one, the first gives it its place. */
export type AlikeLines = readonly [CartLine, ...CartLine[]];

/** What is measured, given free, or has a fee or discount of its own is like nothing else. */
function likenessOf(line: CartLine, charges: readonly CheckoutCharge[]): unknown {
  const key = posCartLineKey(line);
  const isAlone =
    line.claimCode ||
    measureKindOf(line) !== 'quantity' ||
    charges.some((each) => each.catalogItemId === key);
  return isAlone
    ? key
    : [
        [line.catalogItemId, line.name, line.batchId, line.unit, line.baseUnitQuantity],
        [line.price, line.agreedPrice, line.hardwarePriceLevel],
        [line.note, line.modifiers, line.technicianAssignments, line.providerId],
        line.isSent,
      ];
}

/** `apart`: the keys of lines that somebody wants to see one by one. */
export const alikeLines = (
  lines: readonly CartLine[],
  charges: readonly CheckoutCharge[] = [],
  apart?: ReadonlySet<string>,
): AlikeLines[] =>
  gather<AlikeLines>(
    lines.map((line) => [line]),
    ([line]) => (apart?.has(posCartLineKey(line)) ? posCartLineKey(line) : likenessOf(line, charges)),
    (first, more) => [...first, ...more],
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
