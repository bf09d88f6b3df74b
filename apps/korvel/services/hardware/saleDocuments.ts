import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';

export type SaleDocumentKind = 'sales' | 'customer' | 'delivery' | 'pickup' | 'cutting' | 'owner';

// Stand-in: the documents of a hardware sale come with that edition. Until then nobody is offered any.
export const hasSaleDocuments: boolean = false;

/** The sale with all that was ordered, where it pays into an order for another day. */
export const resolveAdvanceOrderDocumentTransaction = async (
  sale: SaleTransaction,
): Promise<SaleTransaction> => sale;

/** Answers the document as HTML. */
export const buildRoofingDocument = (
  _sale: SaleTransaction,
  _kind: SaleDocumentKind,
  _role: KorvelRole,
  _profile: BusinessProfile | undefined,
): string => {
  throw new Error('Documents are not available yet.');
};
