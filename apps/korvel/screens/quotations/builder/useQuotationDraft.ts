import { useEffect, useRef, useState } from 'react';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { totalsOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { plenboQuotationRepository } from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { type QuotationAtHand, quotationsAtHand } from '@/apps/korvel/services/quotations/quotationsAtHand';

const KEEP_AFTER_MS = 250;

interface Writing extends QuotationAtHand {
  /** There is more on the screen than in the books. */
  isChanged: boolean;
}

export type QuotationDraft = ReturnType<typeof useQuotationDraft>;

/** The quotation on the screen, and what of it is stored. */
export function useQuotationDraft(start: Writing) {
  const [writing, setWriting] = useState(start);
  const latest = useRef(writing);
  const put = (next: Writing) => {
    latest.current = next;
    setWriting(next);
  };
  useEffect(() => {
    if (!writing.isChanged) return;
    const timer = setTimeout(() => {
      const { draft, before } = writing;
      void quotationsAtHand.keep({ draft, before }).catch(() => undefined);
    }, KEEP_AFTER_MS);
    return () => clearTimeout(timer);
  }, [writing]);

  // Somebody may leave the page right after typing.
  useEffect(
    () => () => {
      const { draft, before, isChanged } = latest.current;
      if (isChanged) void quotationsAtHand.keep({ draft, before }).catch(() => undefined);
    },
    [],
  );

  /** Takes the quotation as a service has answered it: nothing here is newer. */
  function take(draft: PlenboQuotation) {
    put({ draft, before: draft, isChanged: false });
    void quotationsAtHand.drop(draft).catch(() => undefined);
  }

  return {
    ...writing,
    take,
    /** Answers the quotation, also with a change that the screen has yet to draw. */
    latest: () => latest.current.draft,
    /** `change` gets the quotation as it is by then. */
    change(change: (draft: PlenboQuotation) => PlenboQuotation) {
      const { draft, before } = latest.current;
      const changed = change(draft);
      if (changed === draft) return;
      const updatedAt = new Date().toISOString();
      put({ draft: { ...changed, totals: totalsOf(changed), updatedAt }, before, isChanged: true });
    },
    /**
     * Goes on with a revision. What was typed here while another device put the quotation on paper is part of
     * it.
     */
    revise(revision: PlenboQuotation) {
      const { draft, before, isChanged } = latest.current;
      if (!isChanged || !before) return take(revision);
      const { status, quotationNumber, currentRevision } = revision;
      put({ draft: { ...draft, status, quotationNumber, currentRevision }, before, isChanged });
    },
    async save(): Promise<string> {
      const sent = latest.current;
      const { draft, message } = await plenboQuotationRepository.saveDraft(sent.draft, sent.before);
      const now = latest.current;
      if (now.draft === sent.draft) {
        put({ draft, before: draft, isChanged: false });
        await quotationsAtHand.drop(draft);
      } else {
        // Somebody went on typing. What was sent is what the next save is compared with: others' changes stay untouched.
        put({ draft: now.draft, before: sent.draft, isChanged: true });
      }
      return message;
    },
  };
}
