import type { CreditAccount } from '@/apps/korvel/offline/customers/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export interface PosSaleCharge {
  businessId: string;
  branchId: string;
  customerId: string;
  customerName: string;
  customerPhone?: string;
  customerEmail?: string;
  amount: number;
  /** "YYYY-MM-DD" */
  dueDate?: string;
  description: string;
  /** The sale: charged once, however often it is asked for. */
  sourceId: string;
  referenceNumber?: string;
  createdBy?: string;
}

// Stand-in: nobody can owe anything before the utang accounts are here. A sale on utang is refused as a whole.
export const creditService = {
  /** Stored with the sale, or neither is. Refuses what goes beyond the customer's limit. */
  chargePosSale: async (_charge: PosSaleCharge, _together?: Together): Promise<CreditAccount> => {
    throw new UserActionError('Utang accounts are not available yet.');
  },

  /** Takes the charge of a voided sale back, once. */
  reversePosSale: async (
    _sale: { businessId: string; sourceId: string; reason: string; createdBy?: string },
    _together?: Together,
  ): Promise<void> => undefined,
};
