import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import type { Arrival, PurchaseLine, StoredPurchaseOrder } from './types';

/** Quantities that differ by less are the same. */
export const TOLERANCE = 0.000001;

const round = (quantity: number): number => Math.round(quantity * 1e6) / 1e6 + 0;
export const sumOf = (numbers: readonly number[]): number =>
  round(numbers.reduce((sum, one) => sum + one, 0));

/** An amount for `from` units, worked out for `to` of them. */
export const inProportion = (amount: number | undefined, from: number, to: number): number | undefined =>
  amount === undefined || from <= 0 ? amount : sumOf([(amount * to) / from]);

type StoredArrival = StoredPurchaseOrder['arrivals'][number];

/** Pieces that are here, and whose. */
export interface Standing {
  from: number;
  to: number;
  /** The reservation that has them; empty: nobody's. */
  owner: string;
  meters: number;
  /** How many stock units one of them is. */
  each?: number;
  stockUnit?: string;
  /** The pieces that came with them: their receipt moved the stock as a whole. */
  receipt: { from: number; to: number };
  /** The receipts that tell of them, the first one first. */
  receipts: string[];
}

const covers = (all: Pick<Arrival, 'from' | 'to'>, from: number, to: number) =>
  all.from <= from && all.to >= to;

/** Stands for what was received before receipts had names of their own. */
const EARLIER = 'earlier';

/**
 * Works out how much of a line is here. Two devices that took in the same pieces have them once, until both
 * receipts are undone; the first claim on them holds, as long as its reservation does.
 */
export function standingOf(
  lineId: string,
  arrivals: readonly StoredArrival[],
  isReserved: (reservationId: string) => boolean,
): Standing[] {
  const own = arrivals.filter((pieces) => pieces.lineId === lineId).sort(inOrder);
  const cuts = [...new Set(own.flatMap(({ from, to }) => [from, to]))].sort((a, b) => a - b);
  return cuts.slice(0, -1).flatMap((from, index): Standing[] => {
    const to = cuts[index + 1] ?? from;
    const known = own.filter((pieces) => covers(pieces, from, to));
    const undone = known.flatMap(({ isUndone, receipts = [] }) => (isUndone ? receipts : []));
    const about = known.filter(
      ({ isClaim, isUndone, receiptId = EARLIER }) => isClaim || !(isUndone || undone.includes(receiptId)),
    );
    const receipts = about.flatMap(({ isClaim, receiptId = EARLIER }) => (isClaim ? [] : receiptId));
    const came = about.find(({ isClaim }) => !isClaim);
    if (!came) return [];
    const owner = about.find(({ reservationId }) => reservationId && isReserved(reservationId));
    const measured = about.find(({ meters }) => meters !== undefined);
    const together = own.filter(({ receiptId }) => receiptId && receiptId === came.receiptId);
    return [
      {
        from,
        to,
        owner: owner?.reservationId ?? '',
        meters: measured ? ((measured.meters ?? 0) * (to - from)) / (measured.to - measured.from) : 0,
        each: came.each,
        stockUnit: came.stockUnit,
        receipt: {
          from: Math.min(came.from, ...together.map((pieces) => pieces.from)),
          to: Math.max(came.to, ...together.map((pieces) => pieces.to)),
        },
        receipts,
      },
    ];
  });
}

/** The number of the next piece to arrive: above all that were ever given. */
export const nextPiece = (lineId: string, arrivals: readonly StoredArrival[]): number =>
  arrivals.reduce((most, pieces) => (pieces.lineId === lineId ? Math.max(most, pieces.to) : most), 0);

/** How many of a receipt's pieces another had brought before: two people confirmed the same delivery. */
export function countedBefore(receipt: readonly StoredArrival[], arrivals: readonly StoredArrival[]): number {
  const [first] = [...receipt].sort(inOrder);
  if (!first) return 0;
  // The lines of a delivery stand together, whoever else wrote some down at the same time.
  const firstOf = (one: StoredArrival) =>
    arrivals.filter(({ receiptId }) => receiptId && receiptId === one.receiptId).sort(inOrder)[0] ?? one;
  const earlier = arrivals.filter(
    (one) =>
      !one.isClaim && !one.isUndone && one.receiptId !== first.receiptId && inOrder(firstOf(one), first) < 0,
  );
  return sumOf(
    receipt.map((pieces) => {
      const parts = earlier
        .filter(({ lineId }) => lineId === pieces.lineId)
        .map(({ from, to }) => [Math.max(from, pieces.from), Math.min(to, pieces.to)] as const)
        .sort(([a], [b]) => a - b);
      let [known, reached] = [0, pieces.from];
      for (const [from, to] of parts) {
        known += Math.max(0, to - Math.max(from, reached));
        reached = Math.max(reached, to);
      }
      return known;
    }),
  );
}

/** How many stock units one ordered unit is: a box of 12 is 12 pieces. */
export const stockUnitsOf = ({
  orderedQty,
  purchasePackQuantity = 0,
  baseUnitQuantity = 0,
}: Pick<PurchaseLine, 'orderedQty' | 'purchasePackQuantity' | 'baseUnitQuantity'>): number =>
  purchasePackQuantity > 0 ? purchasePackQuantity : (orderedQty > 0 && baseUnitQuantity / orderedQty) || 1;

/** The same factor for quantity and cost: 2 boxes at 240 are 24 pieces at 20. */
export const stockCostOf = (line: PurchaseLine): number | undefined => {
  const cost = line.purchasePackQuantity ? (line.purchasePackCost ?? line.unitCost) : line.unitCost;
  return cost === null || !Number.isFinite(cost) ? undefined : round(cost / stockUnitsOf(line));
};
