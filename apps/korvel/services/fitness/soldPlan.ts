import type { EntitlementKind } from '@/apps/korvel/offline/fitness/entitlementRecords';
import { isPlanTime } from '@/apps/korvel/offline/fitness/planTime';
import type { SoldGoods } from '@/apps/korvel/offline/pos/types';

/** Sold by time as well, and no way in. */
const IS_RENTED = /\b(rent|rental|locker|towel|parking|arkila|upa)\b/i;
const SESSIONS = /(\d+)\s*[-x]?\s*(?:sessions?|class(?:es)?|visits?|uses?|entr(?:y|ies))\b/i;
const IS_TRAINING = /\b(train(?:er|ing)?|coach(?:ing)?)\b/i;

export interface SoldPlan {
  kind: EntitlementKind;
  /** The unit of time that one plan lasts, and how often it lets somebody in. */
  unit?: string;
  uses?: number;
}

/**
 * Answers what a line of a gym's sale lets its customer do from now on; undefined for a bottle of water, and
 * for a single class.
 */
export function planOf({ name, unit = '', itemKind }: Pick<SoldGoods, 'name' | 'unit' | 'itemKind'>) {
  if (itemKind !== 'service' || IS_RENTED.test(name)) return undefined;
  const uses = Number(SESSIONS.exec(name)?.[1] ?? 0);
  if (uses > 1) {
    return { kind: IS_TRAINING.test(name) ? 'trainer_session' : 'class_pack', uses } satisfies SoldPlan;
  }
  return isPlanTime(unit) ? ({ kind: 'membership', unit } satisfies SoldPlan) : undefined;
}

/**
 * Whether a sale needs a member: somebody who buys more than today's entrance has to be known at the door
 * tomorrow.
 */
export const needsMember = (cart: ReadonlyArray<Pick<SoldGoods, 'name' | 'unit' | 'itemKind'>>): boolean =>
  cart.some((line) => {
    const plan = planOf(line);
    return plan !== undefined && plan.unit !== 'day';
  });
