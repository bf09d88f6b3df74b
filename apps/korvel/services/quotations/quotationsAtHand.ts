import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

/**
 * A quotation that somebody writes on this device and has not saved yet: a tablet whose battery dies at the
 * farm goes on with it.
 */
export interface QuotationAtHand {
  draft: PlenboQuotation;
  /** The quotation as the screen had it: see `saveDraft`. */
  before?: PlenboQuotation;
}

const MOST_KEPT = 8;
const PREFIX = 'korvel.quotations-at-hand.v1:';

const kept = createJsonStoreFamily<readonly QuotationAtHand[]>({
  prefix: PREFIX,
  keyOf: (branchId) => PREFIX + branchId,
  defaults: () => [],
  owner: 'installation',
});

const others = (all: readonly QuotationAtHand[], id: string) => all.filter(({ draft }) => draft.id !== id);

/** The one that was written last comes first. */
export const quotationsAtHand = {
  load: (branchId: string) => kept.of(branchId).load(),
  keep: (at: QuotationAtHand) =>
    kept.of(at.draft.branchId).update((all) => [at, ...others(all, at.draft.id)].slice(0, MOST_KEPT)),
  drop: ({ id, branchId }: Pick<PlenboQuotation, 'id' | 'branchId'>) =>
    kept.of(branchId).update((all) => (all.some(({ draft }) => draft.id === id) ? others(all, id) : all)),
};
