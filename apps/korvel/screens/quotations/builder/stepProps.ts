import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { QuotationDraft } from './useQuotationDraft';

export interface StepProps {
  writing: QuotationDraft;
  /** The one that was chosen, as long as they are on file. */
  customer: Customer | undefined;
  onOpenStep: (step: number, hasCustomer?: boolean) => void;
}
