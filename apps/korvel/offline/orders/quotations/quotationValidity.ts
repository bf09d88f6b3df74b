import { philippineBusinessDate } from '@/platform/values/businessDate';
import type { PlenboQuotation, QuotationStatus } from './quotation';

const OPEN: ReadonlySet<QuotationStatus> = new Set(['generated', 'sent', 'viewed', 'revised']);

/** The last day on which the customer may take it; none where nobody named a day, or it is decided. */
export function openUntil({ status, terms }: PlenboQuotation): string | undefined {
  const { validUntil = '' } = terms;
  return OPEN.has(status) && /^\d{4}-\d{2}-\d{2}$/.test(validUntil) ? validUntil : undefined;
}

/** A quotation runs out by itself: nobody writes that. */
export const statusOn = (quotation: PlenboQuotation, day = philippineBusinessDate()): QuotationStatus =>
  (openUntil(quotation) ?? day) < day ? 'expired' : quotation.status;
