import type { Sender } from '@/apps/korvel/offline/store/branchOwned';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

interface Doubt extends BusinessRecord {
  branchId: string;
  /**
   * "late": dated from before, when that cash was handed over. "discount": a large one, or a price far below what the goods cost.
   * "allowed": the same, and the till says that the owner's PIN was typed for it. "meal": on the pay of `name`. "no_debtor": on utang that
   * nobody owes. "no_card": by a gift card that was not there. "over_limit": on more utang than `name` may have. "ingredient": a dish took
   * far more of `name` than its recipe says.
   */
  why:
    | 'no_pin'
    | 'no_right'
    | 'late'
    | 'discount'
    | 'allowed'
    | 'meal'
    | 'no_debtor'
    | 'no_card'
    | 'over_limit'
    | 'ingredient'
    | 'left';
  sentBy?: Sender;
  at: string;
  amount: number;
  count: number;
  /**
   * Set where the branch of the records was closed: no device of the branch that decides about them has them.
   */
  closedBranch?: string;
  decision?: 'right' | 'back';
  decidedBy?: Sender;
}

/**
 * Something that the cloud has taken in without knowing that it is all right: one line for a sitting, a void
 * or a refund. The cloud alone writes it, and whoever approves hand-overs decides.
 */
export type ToLookAt = Doubt &
  (
    | { kind: 'sales' | 'discount'; saleIds: string[]; name?: string }
    /** `name`: who handed it in, once whoever is said to have done it had left the till. */
    | { kind: 'void'; saleId: string; number?: string; name?: string }
    | { kind: 'refund'; saleId: string; refundId: string; number?: string; name?: string }
    /**
     * The kitchen had them, and nobody pays. Which, the order itself says. `isGoods`: they left the stock with it, and no kitchen.
     * `isPassedOn`: `name` is whoever has told the cloud of what another device did.
     */
    | {
        kind: 'dishes';
        orderId: string;
        number?: string;
        name?: string;
        isGoods?: true;
        isPassedOn?: true;
      }
    | { kind: 'sitting'; name?: string }
    /** What `name` is said to have earned by a service: more than their rate gives. */
    | { kind: 'commission'; name?: string }
    /** `name` may come to the gym or has a card, or may for longer, and no receipt says why. `isBeyondSale`: one says less than that. */
    | { kind: 'plan'; name?: string; isBeyondSale?: true }
    /**
     * Entries from the sitting of somebody who had left; they count nowhere yet. `paid`: payments of utang;
     * `others`: entries that are no sales; `upTo`: which uploads the line is about, and `seenUpTo` the
     * decision.
     */
    | { kind: 'left'; paid: number; others: number; upTo: number; seenUpTo?: number }
    /** Asked for, and not in force. */
    | { kind: 'utang_limit'; accountId: string; name?: string }
  );

export const toLookAt = declareRecords<ToLookAt>({
  name: 'to_look_at',
  domains: ['to_look_at'],
  columns: { is_open: ({ decision }) => !decision, at: ({ at }) => at },
  indexes: ['branch_id, is_open, at'],
  access: {
    dataset: 'to_look_at',
    read: ['remittance.approve'],
    add: [],
    change: ['remittance.approve'],
    remove: [],
  },
  // Decisions go up after what they have changed.
  cloud: wholeRecord({ table: 'korvel_to_look_at', order: 40 }),
});

/** Finds what nobody has decided yet. With a plain `is_open` every line of years would be read. */
export const UNDECIDED = { where: 'is_open = 1' } as const;

const MOST_READ = 50;

export const SENT_LATE = 'Sent only now: dated before the cash was handed over, or from long ago';
export const SENT_AFTER_LEAVING = 'Not counted yet: sent only after their work there had ended';

function onlyReason(lines: readonly ToLookAt[]): string | undefined {
  if (lines.every(({ why }) => why === 'late')) return SENT_LATE;
  return lines.every(({ why }) => why === 'left') ? SENT_AFTER_LEAVING : undefined;
}

/** The lines that wait for a decision. `onlyFor`: nothing of it is worse than that a device was away. */
export async function readUndecided(branch: BranchScope) {
  const [lines, count] = await Promise.all([
    toLookAt.find(branch, { ...UNDECIDED, order: 'at DESC', limit: MOST_READ }),
    toLookAt.count(branch, UNDECIDED),
  ]);
  return { count, newest: lines[0], onlyFor: onlyReason(lines) };
}
