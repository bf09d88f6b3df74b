import { useRef, useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import type {
  PaperCustomer,
  PlenboQuotationSnapshot,
} from '@/apps/korvel/services/quotations/issueQuotation';
import {
  type PaperIdentity,
  resolveQuotationTemplate,
} from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { plenboDocumentRepository } from '@/apps/korvel/services/quotations/papers/plenboDocumentRepository';
import {
  plenboQuotationOutputService,
  templateOfPaper,
} from '@/apps/korvel/services/quotations/papers/plenboQuotationOutputService';
import { renderPlenboQuotationHtml } from '@/apps/korvel/services/quotations/papers/quotationHtml';
import { isBeingWritten } from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export interface PaperSource {
  identity: PaperIdentity;
  draft: PlenboQuotation;
  /** The quotation as the screen was given it last, for `saveDraft`. */
  before?: PlenboQuotation;
  customer: PaperCustomer;
  onDraftSaved: (draft: PlenboQuotation) => void;
}

/** One quotation on its way to paper: a preview with the look of the branch, and from then on the paper itself. */
export function useQuotationPaper({ identity, draft, before, customer, onDraftSaved }: PaperSource) {
  const isWriting = isBeingWritten(draft);
  /** Put on paper here. */
  const [made, setMade] = useState<{
    paper: BusinessDocument;
    html: string;
    template: PlenboQuotationTemplate;
  }>();
  /** While the branch's look is being changed. */
  const [tried, setTried] = useState<PlenboQuotationTemplate>();
  const [isConfirmed, setConfirmed] = useState(false);
  const [isChangedElsewhere, setChangedElsewhere] = useState(false);
  const [isReused, setReused] = useState(false);
  const making = useRef<Promise<BusinessDocument>>(undefined);

  const stored = useLoaded({
    of: isWriting || made ? undefined : [draft.id, draft.currentRevision],
    domains: ['documents'],
    async load() {
      const paper = await plenboDocumentRepository.findLocalQuotationDocument(identity, draft.id);
      if (!paper) throw new UserActionError('The paper of this quotation has yet to reach this device.');
      const [html, template] = await Promise.all([
        plenboQuotationOutputService.html(paper),
        templateOfPaper(paper),
      ]);
      return { paper, html, template };
    },
  });
  const look = useLoaded({
    of: [identity.businessId, identity.branchId],
    domains: ['documents'],
    load: () => resolveQuotationTemplate(identity),
  });
  const final = made ?? stored.value;
  const template = final?.template ?? tried ?? look.value;
  const preview = plenboQuotationOutputService.createPreviewSnapshot(draft, customer, identity);
  const snapshot = final ? (final.paper.snapshot as unknown as PlenboQuotationSnapshot) : preview;

  async function make(): Promise<BusinessDocument> {
    if (final) return final.paper;
    if (!isConfirmed) {
      throw new UserActionError(
        'Review and confirm the quotation details before generating or sending the final PDF.',
      );
    }
    if (!template) throw new UserActionError('The branch quotation template is not ready.');
    const issued = await plenboQuotationOutputService.generate({ draft, before, identity });
    setMade({ paper: issued.document, html: issued.html, template: await templateOfPaper(issued.document) });
    setReused(issued.reused);
    // Another device may have written to the same quotation since it was read here.
    setChangedElsewhere(issued.draft.totals.grandTotal !== draft.totals.grandTotal);
    onDraftSaved(issued.draft);
    return issued.document;
  }

  return {
    template,
    snapshot,
    paper: final?.paper,
    html: final?.html ?? (template && isWriting ? renderPlenboQuotationHtml(preview, template) : ''),
    failure: stored.error ?? look.error,
    isChangedElsewhere,
    /** Another tablet had put it on paper meanwhile. */
    isReused,
    isConfirmed,
    setConfirmed,
    /** Shows another look. What was confirmed looked otherwise. */
    tryLook(next: PlenboQuotationTemplate | undefined) {
      setTried(next);
      setConfirmed(false);
    },
    /** Colours alone: what was confirmed still holds. */
    keepLook: setTried,
    /** The paper, made now where there is none: once, however many buttons ask for it. */
    ready() {
      making.current ??= make().finally(() => {
        making.current = undefined;
      });
      return making.current;
    },
  };
}
