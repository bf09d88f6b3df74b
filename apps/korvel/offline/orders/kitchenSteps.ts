import type { Change, KitchenStep } from './types';

export const KITCHEN_STEPS: readonly KitchenStep[] = [
  'queued',
  'preparing',
  'ready',
  'picked_up',
  'completed',
];
export const rankOf = (step: KitchenStep | undefined): number => (step ? KITCHEN_STEPS.indexOf(step) : -1);

interface Move {
  change: Change;
  step: KitchenStep;
  round: number;
}

/**
 * Lists the steps of a line that held when they came, of its changes in their order. The furthest of the latest round does: a late
 * tablet cannot set a ready dish back, and whoever sets one back begins a round.
 */
export function movesOf(changes: readonly Change[], first?: KitchenStep): Move[] {
  let [last, latest] = [first, 0];
  return changes.flatMap((change) => {
    const step = change.set.kitchen;
    const round = change.set.round ?? 0;
    if (!step || round < latest || (round === latest && rankOf(step) <= rankOf(last))) return [];
    [last, latest] = [step, round];
    return { change, step, round };
  });
}
