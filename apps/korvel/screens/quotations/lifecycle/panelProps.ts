import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import type { QuotationLifecycle } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';

export type Step = 'reserve' | 'share' | 'accept' | 'convert' | 'revise' | 'keep' | 'cancel' | 'link' | 'job';

export type Said = readonly string[];

/** One step of a quotation's life, on its way: `work` answers what is said of it, and tells before what is already done. */
export type RunStep = (name: Step, work: (tell: (said: Said) => void) => Promise<Said>) => Promise<void>;

export interface PanelProps {
  lifecycle: QuotationLifecycle;
  busy: Step | null;
  run: RunStep;
  onDraftChange: (draft: PlenboQuotation) => void;
}
