import { roundQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import type { Change, OrderLine, Release } from './types';

// A changed line takes the place of the one that was there, so that of those in one place the last stands. But tills that were apart
// may have charged the one while they changed it into the other. So what was ordered, charged, made and taken from the stock each has a
// quantity of its own: on the line, on its payment (`soldAs`), in what the kitchen was told (`parts`), and on the turn of its stock.

export interface Places {
  /** The place of a line. One that is still to be charged beside what a sale has charged has its own. */
  placeOf: (line: OrderLine) => string;
  /** The line that stands in each place. */
  last: Map<string, OrderLine>;
  /** So much of a line is still to be charged beside what a sale has charged in its place; 0 where nothing is. */
  beside: Map<string, number>;
  /** The line that a sale has charged in the place of another, of which nothing is left to charge, and so many as are wanted of it. */
  covered: Map<string, { by: string; quantity: number }>;
}

/** The place in which whoever wrote a line has put it. */
export const writtenPlaceOf = ({ id, place = id }: Pick<OrderLine, 'id' | 'place'>): string => place;

type Item = Pick<OrderLine, 'catalogItemId' | 'variantId'>;

export const isSameItem = (a: Item, b: Item): boolean =>
  a.catalogItemId === b.catalogItemId && a.variantId === b.variantId;

/** Answers the places by what was written. Lines and changes come in their order. */
export function placesOf(
  lines: readonly OrderLine[],
  changes: readonly Change[],
  releases: readonly Release[],
): Places {
  const beside = new Map<string, number>();
  for (const { of = [], set } of changes) {
    if (typeof set.beside === 'number') for (const id of of) beside.set(id, set.beside);
  }
  const placeOf = (line: OrderLine) => (beside.has(line.id) ? line.id : writtenPlaceOf(line));
  const last = new Map(lines.map((line) => [placeOf(line), line]));
  // Goods that have left belong to the line as it was then, and are owed as such: somebody who changed it
  // apart from that did not know.
  const left = new Set(releases.flatMap(({ quantities }) => Object.keys(quantities)));
  for (const line of lines) if (left.has(line.id)) last.set(placeOf(line), line);
  return { placeOf, last, beside, covered: new Map() };
}

interface KnownOf {
  isCharged: (line: OrderLine) => boolean;
  /** The kitchen was told of it. */
  isTold: (line: OrderLine) => boolean;
  isCalledOff: (place: string) => boolean;
}

/**
 * Answers the places with what sales have charged. A sale charges a line as it is: who changed it apart from that did not know, and
 * what is more of it, or something else, is still to be charged.
 */
export function withCharged(
  known: Places,
  lines: readonly OrderLine[],
  { isCharged, isTold, isCalledOff }: KnownOf,
): Places {
  const last = new Map(known.last);
  const beside = new Map(known.beside);
  const covered = new Map(known.covered);
  const placeOf = (line: OrderLine) => (beside.has(line.id) ? line.id : known.placeOf(line));
  for (const line of lines.filter(isCharged)) {
    const place = placeOf(line);
    const now = last.get(place);
    // Called off by somebody who saw one line: what is more of it goes, too.
    if (!now || lines.indexOf(now) <= lines.indexOf(line) || isCalledOff(place)) continue;
    const isSame = isSameItem(now, line);
    const others = lines.filter(
      (each) => each.place === place && beside.has(each.id) && isSameItem(each, line),
    );
    const charged = [line, ...others].reduce((sum, each) => sum + (beside.get(each.id) ?? each.quantity), 0);
    const more = roundQuantity(isSame ? now.quantity - charged : now.quantity);
    // The guests get that one, and the money is for it: the kitchen makes something else, or a second sale has sold it.
    if (isCharged(now) ? !isSame || more <= 0 : isTold(now) && !isSame) continue;
    last.set(place, line);
    if (more <= 0) {
      // What the guests got is what the kitchen made. Where nobody makes it, they got what was charged.
      const fewer = isTold(now) ? more : 0;
      const quantity = Math.max(0, (beside.get(line.id) ?? line.quantity) + fewer);
      covered.set(now.id, { by: line.id, quantity });
      continue;
    }
    // What else was made of it stays replaced.
    for (const each of lines) {
      if (placeOf(each) === place && each.id !== place && each !== line) beside.set(each.id, 0);
    }
    beside.set(now.id, more);
  }
  return { placeOf, last, beside, covered };
}
